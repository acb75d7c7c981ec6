import { Injectable, inject } from '@angular/core';
import { Observable, catchError, concatMap, defer, from, last, map, of, switchMap } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { ServerRecord } from '../store/server-record';
import { Column } from '../store/table-types';
import { TableService } from '../store/table.service';

interface IdempotencyKey {
  /** The id of the message that has this key. */
  id: string;
  idempotencyKey: string;
  timestamp: number;
  /** For requests that aren't queued: what they are to make, and the requests sent so far, as JSON. */
  thing?: string | null;
  requests?: string | null;
}

export const createIdempotencyKey = () => crypto.randomUUID() + (1000 + Math.floor(Math.random() * 9000));

/** The keys of messages that were sent and that the server may have taken. */
@Injectable({ providedIn: 'root' })
export class IdempotencyKeysDbService extends TableService<IdempotencyKey> {
  private readonly errorService = inject(ErrorService);

  readonly DB_KEY = 'IdempotencyKeys';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'idempotencyKey', type: 'text', isIndex: false },
    { colName: 'timestamp', type: 'number', isIndex: false },
    { colName: 'thing', type: 'text', isIndex: false },
    { colName: 'requests', type: 'text', isIndex: false },
  ];
  readonly MAX_AGE = 4 * 24 * 60 * 60 * 1000;

  /** Keys for which a full phone has no room. They last as long as the app runs. */
  private readonly unstored = new Map<string, IdempotencyKey>();

  createObject(record: ServerRecord): IdempotencyKey {
    return record as IdempotencyKey;
  }

  /**
   * Stores a key before a request is sent that the server must recognise even after a restart. Fails on a full phone.
   */
  async reserve(messageId: string): Promise<void> {
    // Waits its turn, because a refusal may just be deleting the previous key.
    const isKept = await this.inTurn(() => this.getCount({ filters: { id: messageId } }));
    const key = { id: messageId, idempotencyKey: createIdempotencyKey(), timestamp: Date.now() };
    if (!isKept) await this.store(key, true);
  }

  /**
   * Gives the id with which to send a request that isn't queued, and the earlier requests for the same thing that got
   * no answer.
   */
  begin<Request extends object>(thing: string, request: Request): Promise<{ id: string; earlier: Request[] }> {
    return this.inTurn(async () => {
      const unstored = [...this.unstored.values()].find(one => one.thing === thing);
      const tried = unstored ?? (await this.get({ filters: { thing }, returnFirst: true }).catch(() => undefined));
      const earlier: Request[] = JSON.parse(tried?.requests ?? '[]');
      const first = tried ?? { id: crypto.randomUUID(), idempotencyKey: createIdempotencyKey(), timestamp: Date.now() };
      const key = { ...first, thing, requests: JSON.stringify([...earlier, request]) };
      this.unstored.set(key.id, key);
      try {
        await this.dbService.write({ removals: [key.id], inserts: this.toRows([key]) });
        this.unstored.delete(key.id);
      } catch (error) {
        this.logService.err('No room for the key of a request', error);
      }
      return { id: key.id, earlier };
    });
  }

  /**
   * Called when a request was answered, so that the next one for the same thing is new. The key itself stays, because
   * an earlier request may still be repeated with a new access token.
   */
  end(id: string): void {
    this.unstored.delete(id);
    this.update({ thing: null, requests: null }, id).catch(() => this.deleteIdempotencyKey$(id));
  }

  /** Stores the key of a message. Gives an empty text if that fails: the message is sent with the key all the same. */
  addIdempotencyKey$(idempotencyKey: string, id: string): Observable<unknown> {
    return defer(() => this.store({ id, idempotencyKey, timestamp: Date.now() }, true)).pipe(
      catchError(error => {
        this.errorService.throw(this.errorService.errors.addIdemIdempotencyKeyError, { id, error });
        this.unstored.set(id, { id, idempotencyKey, timestamp: Date.now() });
        return of('');
      }),
    );
  }

  /** The key of a message. Null if it has none, an empty text if the key could not be read. */
  checkIdempotencyKeyExists$(messageId: string): Observable<string | null> {
    return defer(async () => this.unstored.get(messageId) ?? this.getById(messageId)).pipe(
      map(row => row?.idempotencyKey ?? null),
      catchError(error => {
        this.errorService.throw(this.errorService.errors.checkIdempotencyKeyExistsError, { id: messageId, error });
        return of('');
      }),
    );
  }

  /** Deletes the key of a message. This starts at once, whether or not anybody subscribes. */
  deleteIdempotencyKey$(messageId: string): Observable<void> {
    this.unstored.delete(messageId);
    const deletion = this.deleteById(messageId);
    deletion.catch(error => this.logService.log(`Idempotency key of ${messageId} not deleted`, error));
    return from(deletion);
  }

  deleteIdempotencyKeys$(messageIds: string[]): Observable<void> {
    return from(messageIds).pipe(
      concatMap(id => this.deleteIdempotencyKey$(id)),
      last(null, undefined),
    );
  }

  /** Deletes old keys, except those of messages that are still to be sent. */
  cleanUpOldRecords$(queuedIds: string[]): Observable<void> {
    const isOver = ({ id, timestamp }: IdempotencyKey) =>
      timestamp < Date.now() - this.MAX_AGE && !queuedIds.includes(id);
    return defer(() => this.get()).pipe(
      switchMap(rows => this.deleteIdempotencyKeys$(rows.filter(isOver).map(({ id }) => id))),
      catchError(error => {
        const { cleanUpOldRecordsError } = this.errorService.errors;
        this.errorService.throw(cleanUpOldRecordsError, { error });
        throw cleanUpOldRecordsError.code;
      }),
    );
  }
}
