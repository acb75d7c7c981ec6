import { importProvidersFrom } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SqlitePlugin } from '../../../../dev/phone/sqlite';
import { withSqlite } from '../../../testing/local-store';
import { CoreModule } from '../../core.module';
import { LocalStoreService } from '../store/local-store.service';
import { IdempotencyKeysDbService } from './idempotency-keys-db.service';
import { GONE, Unanswered } from './unanswered';
import { UserService } from './user.service';

interface Order {
  notes: string;
}

describe('Unanswered', () => {
  let phone: SqlitePlugin;
  let orders: Unanswered<Order>;

  const startApp = () => {
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({ providers: [withSqlite(phone), importProvidersFrom(CoreModule)] });
    orders = TestBed.runInInjectionContext(() => new Unanswered<Order>('orders'));
  };

  beforeEach(() => {
    phone = new SqlitePlugin();
    startApp();
  });

  /** Sends an order. Gives the id of its message, and the notes of earlier tries that got no answer. */
  const send = async (notes: string, isLost = false) => {
    const tries: string[] = [];
    const post = async (messageId: string, earlier: Order[]) => {
      tries.push(messageId, ...earlier.map(order => order.notes));
      if (isLost) throw new Error('no connection');
    };
    await orders.send({ notes }, post, 'this page').catch(() => undefined);
    return tries;
  };

  it('sends a thing that was changed after a lost answer under its first key, also after the end of the app', async () => {
    const [id] = await send('Two valves', true);
    expect(await send('Three valves', true)).toEqual([id, 'Two valves']);
    vi.spyOn(phone, 'createConnection').mockReturnValue();
    startApp();
    expect(await send('Four valves')).toEqual([id, 'Two valves', 'Three valves']);
    expect(await send('Four valves'), 'what was answered is over').toEqual([expect.not.stringContaining(id)]);
  });

  it('sends a new request if what the first try made is gone', async () => {
    const [id] = await send('Two valves', true);
    const post = async (messageId: string) => {
      if (messageId === id) throw GONE;
      return messageId;
    };
    expect(await orders.send({ notes: 'Two valves' }, post, 'this page')).not.toBe(id);
  });

  it('knows earlier tries with an older table and on a full phone, but not for somebody else', async () => {
    const keys = TestBed.inject(IdempotencyKeysDbService);
    await keys.runSqlStatement('CREATE TABLE IdempotencyKeys (id text, idempotencyKey text, timestamp number)');
    await keys.runSqlStatement(`INSERT INTO IdempotencyKeys VALUES ('queued', 'its key', ${Date.now()})`);
    const [id] = await send('Two valves', true);
    expect(await keys.getIds()).toEqual(['queued', id]);
    expect((await keys.getById('queued'))!.idempotencyKey).toBe('its key');

    vi.spyOn(console, 'log').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(keys.dbService, 'write').mockRejectedValue(new Error('full'));
    expect(await send('Three valves', true)).toEqual([id, 'Two valves']);
    expect(await send('Four valves', true)).toEqual([id, 'Two valves', 'Three valves']);
    await TestBed.inject(UserService).update({ dataOwner: 'somebody else' });
    await TestBed.inject(LocalStoreService).clear(['User']);
    expect(await send('Four valves')).toEqual([expect.not.stringContaining(id)]);
  });
});
