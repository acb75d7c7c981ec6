import { Unanswered } from './unanswered';

describe('Unanswered', () => {
  const lost = () => Promise.reject(new Error('no connection'));

  it('sends a thing that was changed after a lost answer under its first key, and tells what the server may have', async () => {
    const orders = new Unanswered<{ notes: string }>();
    const keys: string[] = [];
    const order = { notes: 'Two valves' };
    await expect(orders.send(order, key => (keys.push(key), lost()), 'this page')).rejects.toThrow();
    order.notes = 'Three valves';
    const earlier = await orders.send(order, async (key, tries) => (keys.push(key), tries), 'this page');
    expect(earlier).toEqual([{ notes: 'Two valves' }]);
    expect(keys[1]).toBe(keys[0]);

    await orders.send(order, async key => keys.push(key), 'this page');
    expect(keys[2], 'what was answered is over').not.toBe(keys[0]);
  });
});
