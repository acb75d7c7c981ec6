import { Injectable, inject } from '@angular/core';
import { TIME_STAMP, formatDate } from '../basics/dates';
import { EntityType } from '../basics/entity-type';
import { MessageConfiguration } from '../basics/message-configuration';
import { IdempotencyKeysDbService } from '../server/idempotency-keys-db.service';
import { ServerRecord } from '../store/server-record';
import { Column, QueryOptions } from '../store/table-types';
import { TableService } from '../store/table.service';
import { ARCHIVE_AFTER_DAYS, ApiMessage, RequestMethod, SyncState } from './api-message';
import { MessageEntity } from './message-entity';
import { MESSAGE_KINDS } from './message-kinds';

/** The outgoing messages, in the order in which they were made. */
@Injectable({ providedIn: 'root' })
export class ApiMessageDbService extends TableService<ApiMessage> {
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly kinds = inject(MESSAGE_KINDS);

  /** Ids of the messages that are being sent. */
  readonly inFlight = new Set<string>();
  /** Of files that arrived in this run of the app: pages may still show them as they were before. */
  private readonly fileKeys = new Map<string, string>();

  readonly DB_KEY = 'APIMessages';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'status', type: 'text', isIndex: false },
    { colName: 'isTimeSheet', type: 'int', isIndex: false },
    { colName: 'projectId', type: 'int', isIndex: false },
    { colName: 'messageType', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'entityId', type: 'text', isIndex: false },
    { colName: 'apiType', type: 'text', isIndex: false },
    { colName: 'entityType', type: 'text', isIndex: false },
    { colName: 'entityParentOneId', type: 'text', isIndex: false },
    { colName: 'entityParentTwoId', type: 'text', isIndex: false },
    { colName: 'backgroundSyncStatusTS', type: 'text', isIndex: false },
  ];

  createObject(stored: ServerRecord): ApiMessage {
    const messageClass = this.kinds.messageClassOf(stored['entity']?.type, stored['type']?.type);
    if (messageClass) return new messageClass(stored);
    // What an older app queued has its address and body already.
    return new ApiMessage({ ...stored, entity: new MessageEntity(stored['entity']) });
  }

  override async getRecordsBySqlQuery(options: QueryOptions<ApiMessage>): Promise<ServerRecord[]> {
    const records = await super.getRecordsBySqlQuery(options);
    if (records.length) await this.kinds.load();
    return records;
  }

  /** A new message; nothing where records of this kind aren't written so. */
  populateObject(
    type: EntityType | undefined,
    method: RequestMethod,
    configuration: MessageConfiguration,
  ): ApiMessage | undefined {
    const messageClass = this.kinds.messageClassOf(type ?? '', method);
    return messageClass && new messageClass(null, configuration);
  }

  /**
   * Queues new messages in place of the waiting ones that they replace. One that the server may have taken already is sent
   * again before them: its answer tells what came of it.
   */
  storeMessages(messages: ApiMessage[]): Promise<void> {
    return this.inTurn(async () => {
      const ids = messages.map(({ entityId }) => entityId).filter(Boolean);
      const known = [
        ...(await this.read({ findIn: { entityId: ids } })),
        ...(await this.read({ findIn: { entityParentTwoId: ids } })),
      ];
      const keys = await this.idempotencyKeys.getIds({ findIn: { id: known.map(({ id }) => id) } });
      // One that has become too old isn't sent again by itself, and must not come after what replaces it.
      const mayHaveArrived = ({ id, backgroundSyncStatusTS }: ApiMessage) =>
        this.inFlight.has(id) || (keys.includes(id) && backgroundSyncStatusTS !== 'archive');

      let queue = known;
      for (const message of messages) {
        message.setKey(this.fileKeys.get(message.entityId) ?? '');
        const whole = queue.find(waiting => !mayHaveArrived(waiting) && waiting.takeIn(message));
        if (whole) {
          // In their order, with what was changed while it was on its way.
          const earlier = queue.filter(waiting => waiting !== whole && whole.takeIn(waiting));
          whole.takeIn(message);
          queue = queue.filter(waiting => !earlier.includes(waiting));
          // With another id: the loop may have read the message as it was, and must find it gone.
          const changed = this.createObject(JSON.parse(JSON.stringify({ ...whole, id: crypto.randomUUID() })));
          queue = queue.map(waiting => (waiting === whole ? changed : waiting));
          continue;
        }
        const replaced = queue.filter(waiting => !mayHaveArrived(waiting) && message.replaces(waiting));
        for (const waiting of replaced) message.takeOver(waiting);
        queue = queue.filter(waiting => !replaced.includes(waiting));
        const isNeeded =
          !message.isDeleteMessage() ||
          message.isRecordOnServer() ||
          queue.some(waiting => mayHaveArrived(waiting) && message.isSameRecord(waiting));
        if (isNeeded) queue.push(message);
        else this.logService.log('Not sent to tarVEX yet. No need to store api message');
      }
      await this.dbService.write({
        removals: known.filter(message => !queue.includes(message)).map(({ id }) => id),
        inserts: this.toRows(queue.filter(message => !known.includes(message))),
      });
    });
  }

  /**
   * Has the queue say this of a project, and nothing else. What the server may have taken already is sent again all the
   * same, and until then nothing more is queued of that record: its answer tells what is still to be said. Gives what waits.
   */
  replaceOfProject(projectId: string, messages: ApiMessage[]): Promise<ApiMessage[]> {
    return this.inTurn(async () => {
      const sales = await this.read({ filters: { isTimeSheet: false } });
      const waiting = sales.filter(({ entity }) => entity?.projectId === projectId);
      const keys = await this.idempotencyKeys.getIds({ findIn: { id: waiting.map(({ id }) => id) } });
      const mayHaveArrived = ({ id, syncAttempts }: ApiMessage) =>
        this.inFlight.has(id) || keys.includes(id) || syncAttempts > 0;
      const staying = waiting.filter(one => mayHaveArrived(one) || messages.some(message => message.saysTheSame(one)));
      const added = messages.filter(
        message => !staying.some(one => message.saysTheSame(one) || (mayHaveArrived(one) && message.isSameRecord(one))),
      );
      await this.dbService.write({
        removals: waiting.filter(one => !staying.includes(one)).map(({ id }) => id),
        inserts: this.toRows(added),
      });
      return [...staying, ...added];
    });
  }

  /** Those about some records that the server can't have taken yet. */
  getUntaken(entityIds: string[]): Promise<ApiMessage[]> {
    return this.inTurn(async () => {
      const waiting = await this.read({ findIn: { entityId: entityIds } });
      const tried = await this.idempotencyKeys.getIds({ findIn: { id: waiting.map(({ id }) => id) } });
      return waiting.filter(({ id }) => !this.inFlight.has(id) && !tried.includes(id));
    });
  }

  /** Those of the background loop that lack nothing. */
  async getTimesheetPendingMessages(): Promise<ApiMessage[]> {
    try {
      return await this.get(inStates(TO_BE_SENT));
    } catch (error) {
      this.logService.err('getTimesheetPendingMessages()', error);
      return [];
    }
  }

  /** The same, with the ones that wait for an id. */
  getUnsentIds(): Promise<string[]> {
    return this.getIds(inStates(UNSENT));
  }

  /** Whether a message waits for the technician or for another attempt. */
  async checkFailedMessages(): Promise<boolean> {
    try {
      return (await this.getCount(inStates(FAILED))) > 0;
    } catch (error) {
      this.logService.err('checkFailedMessages()', error);
      return false;
    }
  }

  /** What the technician reads about: it was refused, failed or has become too old. */
  getFailedMessages(): Promise<ApiMessage[]> {
    return this.get(inStates(FAILED));
  }

  /** At the technician's word. */
  retryFailedMessages(ids: string[]): Promise<void> {
    return this.changeAll({ findIn: { id: ids } }, { backgroundSyncStatusTS: 'failed', syncAttempts: 0 });
  }

  async clearSuccessFullySentMessages(): Promise<void> {
    await this.deleteOrLog({ filters: { status: 'successful' } });
  }

  getMessageByProjectId(projectId: number, messageType: 'Quote' | 'Job'): Promise<ApiMessage[]> {
    return this.get({ filters: { projectId, messageType } }).catch(error => {
      this.logService.err('getMessageByProjectId()', error);
      return [];
    });
  }

  /** What was written to a quote that is worked on in Service. Each time it is opened it has another local id. */
  async clearQuotesInServiceMessages({ companyId, tarVEXId }: { companyId: number; tarVEXId: number }): Promise<void> {
    const messages = await this.get().catch(() => []);
    const address = `companies/${companyId}/quotes/${tarVEXId}`;
    const isOfQuote = (message: ApiMessage) => message.buildFullURL().split(/[/?]/, 4).join('/') === address;
    const ids = messages.filter(one => one.moduleName === 'QS' && isOfQuote(one)).map(({ id }) => id);
    await this.deleteOrLog({ findIn: { id: ids } });
  }

  /** What has waited too long goes out only when the technician says so. */
  async clearTimesheetIgnoredMessages(): Promise<void> {
    const limit = formatDate(new Date(Date.now() - ARCHIVE_AFTER_DAYS * 24 * 60 * 60 * 1000), TIME_STAMP);
    const isOld = ({ timestamp }: ApiMessage) => timestamp < limit;
    await this.changeAll(inStates(UNSENT), { backgroundSyncStatusTS: 'archive' }, isOld);
  }

  /** Takes an accepted message off the queue. Others about the same file name it by its new key. */
  removeAccepted(message: ApiMessage): Promise<void> {
    const { id, entityId } = message;
    // A file that only the server has listed may have no local id, and then nothing else is known to be about it.
    const key = entityId && message.getKey();
    return this.inTurn(async () => {
      const others = key ? (await this.read({ filters: { entityId } })).filter(other => other.id !== id) : [];
      for (const other of others) other.setKey(key);
      await this.dbService.write({ removals: [id], rewrites: [{ rows: this.toRows(others), keys: ['id'] }] });
      if (key) this.fileKeys.set(entityId, key);
    });
  }

  /** A refused message is no loss where a newer one says all that it would. */
  async dropIfReplaced(message: ApiMessage): Promise<boolean> {
    if (!message.setsState() && (await this.mayBeBooked(message))) return false;
    return this.inTurn(async () => {
      const others = await this.read({ filters: { entityId: message.entityId } });
      const newer = others.slice(others.findIndex(({ id }) => id === message.id) + 1);
      const successor = newer.find(other => other.replaces(message));
      if (!successor) return false;
      successor.takeOver(message);
      // A record that the server refused to create needs no deletion.
      const isOver = successor.isDeleteMessage() && !successor.isRecordOnServer();
      await this.dbService.write({
        removals: isOver ? [message.id, successor.id] : [message.id],
        rewrites: [{ rows: this.toRows([successor]), keys: ['id'] }],
      });
      return true;
    });
  }

  /**
   * Whether the server may have taken it: a refusal deletes its key, a failure of the server doesn't. Waits for that
   * deletion, which has only just begun.
   */
  private mayBeBooked({ id }: ApiMessage): Promise<boolean> {
    const { idempotencyKeys } = this;
    return idempotencyKeys.inTurn(async () => (await idempotencyKeys.getCount({ filters: { id } })) > 0);
  }

  /**
   * Keeps a message as it is about to go out; false where it no longer waits. On a full phone this fails, and nothing may
   * go out: it could not be taken off the queue and would be sent over and over again.
   */
  prepare(message: ApiMessage): Promise<boolean> {
    return this.inTurn(async () => {
      if (!(await this.getCount({ filters: { id: message.id } }))) return false;
      await this.dbService.write({ rewrites: [{ rows: this.toRows([message]), keys: ['id'] }] });
      return true;
    });
  }

  /** It and the later ones of its record, once everything that is being stored is stored; none where it waits no longer. */
  getSince({ id, entityId }: ApiMessage): Promise<ApiMessage[]> {
    return this.inTurn(async () => {
      const queued = await this.read({ filters: { entityId } });
      const at = queued.findIndex(message => message.id === id);
      return at < 0 ? [] : queued.slice(at);
    });
  }

  updateWaitingInfoToPendingStatus(): Promise<void> {
    return this.retry(['waitingInfo']);
  }

  async updateIgnoredAndWaitingInfoToPendingStatus(): Promise<void> {
    try {
      await this.retry(['ignore', 'waitingInfo']);
    } catch (error) {
      this.logService.err(
        'updateIgnoredAndWaitingInfoToPendingStatus() error in changing API messages status.  ',
        error,
      );
      throw error;
    }
  }

  private retry(states: SyncState[]): Promise<void> {
    return this.changeAll(inStates(states), { backgroundSyncStatusTS: 'pending', syncAttempts: 0 });
  }

  private changeAll(
    options: QueryOptions<ApiMessage>,
    changes: Partial<Pick<ApiMessage, 'backgroundSyncStatusTS' | 'syncAttempts'>>,
    isMeant = (_message: ApiMessage) => true,
  ): Promise<void> {
    return this.inTurn(async () => {
      const messages = (await this.read(options)).filter(isMeant);
      if (!messages.length) return;
      for (const message of messages) Object.assign(message, changes);
      await this.dbService.write({ rewrites: [{ rows: this.toRows(messages), keys: ['id'] }] });
    });
  }

  private async read(options: QueryOptions<ApiMessage>): Promise<ApiMessage[]> {
    return (await this.getRecordsBySqlQuery(options)).map(record => this.createObject(record));
  }

  private async deleteOrLog(options: QueryOptions<ApiMessage>): Promise<void> {
    await this.delete(options).catch(error => this.logService.err('Sent messages were not deleted.', error));
  }
}

const TO_BE_SENT: SyncState[] = ['pending', 'failed', 'ignore'];
const UNSENT: SyncState[] = [...TO_BE_SENT, 'waitingInfo'];
const FAILED: SyncState[] = ['failed', 'ignore', 'archive'];

const inStates = (states: SyncState[]) => ({
  filters: { isTimeSheet: true },
  findIn: { backgroundSyncStatusTS: states },
});
