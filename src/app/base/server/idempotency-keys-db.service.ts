import { Injectable, inject } from '@angular/core';
import { Observable, catchError, concatMap, defer, from, last, map, of, switchMap } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { ServerRecord } from '../store/server-record';
import { Column } from '../store/table-types';
import { TableService } from '../store/table.service';

interface IdempotencyKey {
  /** The queued message's. */
  id: string;
  idempotencyKey: string;
  timestamp: number;
  /** What its requests are to make, where it isn't queued, and a list of them as JSON. */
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

  /** On a full phone they last as long as the app runs. */
  private readonly unstored = new Map<string, IdempotencyKey>();

  createObject(record: ServerRecord): IdempotencyKey {
    return record as IdempotencyKey;
  }

  /** Before something goes out that must be known again after a restart, too. Fails on a full phone. */
  async reserve(messageId: string): Promise<void> {
    // A refusal may be ending the last one.
    const isKept = await this.inTurn(() => this.getCount({ filters: { id: messageId } }));
    const key = { id: messageId, idempotencyKey: createIdempotencyKey(), timestamp: Date.now() };
    if (!isKept) await this.store(key, true);
  }

  /**
   * Before a request goes out that isn't queued. Gives the id of its message, and the requests for the same thing that got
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
   * Once it was answered: whoever asks for the same again wants another one. The key stays, for an expired session may have
   * left an earlier request to be repeated.
   */
  end(id: string): void {
    this.unstored.delete(id);
    this.update({ thing: null, requests: null }, id).catch(() => this.deleteIdempotencyKey$(id));
  }

  /** Gives an empty text when the key could not be stored; the message goes out with it all the same. */
  addIdempotencyKey$(idempotencyKey: string, id: string): Observable<unknown> {
    return defer(() => this.store({ id, idempotencyKey, timestamp: Date.now() }, true)).pipe(
      catchError(error => {
        this.errorService.throw(this.errorService.errors.addIdemIdempotencyKeyError, { id, error });
        this.unstored.set(id, { id, idempotencyKey, timestamp: Date.now() });
        return of('');
      }),
    );
  }

  /** Null when there is none, an empty text when it could not be read. */
  checkIdempotencyKeyExists$(messageId: string): Observable<string | null> {
    return defer(async () => this.unstored.get(messageId) ?? this.getById(messageId)).pipe(
      map(row => row?.idempotencyKey ?? null),
      catchError(error => {
        this.errorService.throw(this.errorService.errors.checkIdempotencyKeyExistsError, { id: messageId, error });
        return of('');
      }),
    );
  }

  /** Starts at once, whether or not anybody waits for it. */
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

  /** But for those of messages that are still to be sent. */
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
