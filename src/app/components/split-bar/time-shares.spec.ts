import { dealSteps, formatHours, moveEdge, stepsAbove } from './time-shares';

it.each([
  ['8 steps for three, the first get the rest', 8, 3, [3, 3, 2]],
  ['a part of a step goes to nobody', 4.4, 2, [2, 2]],
  ['fewer steps than cost centres', 2, 3, [1, 1, 0]],
])('deals %s', (_, steps, shares, dealt) => expect(dealSteps(steps, shares)).toEqual(dealt));

it.each([
  ['down, past a share of one step', [2, 1, 3], 0, true, [3, 1, 2]],
  ['down, with nothing left to take', [6, 1, 1], 0, true, [6, 1, 1]],
  ['up', [2, 2], 0, false, [1, 3]],
  ['up, and pushes the edge above along', [3, 1, 2], 1, false, [2, 1, 3]],
  ['up, with nothing left to push', [1, 1, 2], 1, false, [1, 1, 2]],
])('moves an edge %s', (_, steps, edge, isDown, moved) => expect(moveEdge(steps, edge, isDown)).toEqual(moved));

it('never changes the time of the block, nor leaves a cost centre without any', () => {
  let steps = dealSteps(11, 4);
  for (let move = 0; move < 500; move++) {
    const isDown = (move * 7919) % 13 > 5;
    const edge = (move * 31) % 3;
    const before = stepsAbove(steps, edge);
    steps = moveEdge(steps, edge, isDown);
    expect(stepsAbove(steps, 3)).toBe(11);
    expect(Math.min(...steps)).toBeGreaterThan(0);
    expect([before, before + (isDown ? 1 : -1)]).toContain(stepsAbove(steps, edge));
  }
});

it.each([
  [0, '0h'],
  [2, '2h'],
  [0.5, '0h 30m'],
  [1.25, '1h 15m'],
])('writes %d hours as %s', (hours, text) => expect(formatHours(hours)).toBe(text));
