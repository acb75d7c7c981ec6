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
  /**
   * The server's keys of files that were sent since the app started, by local id. An open page may not know them yet.
   */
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
    // A kind of message that only an older version of the app had. Its address and body are stored with it.
    return new ApiMessage({ ...stored, entity: new MessageEntity(stored['entity']) });
  }

  override async getRecordsBySqlQuery(options: QueryOptions<ApiMessage>): Promise<ServerRecord[]> {
    const records = await super.getRecordsBySqlQuery(options);
    if (records.length) await this.kinds.load();
    return records;
  }

  /** A new message. Undefined if there is no message of this kind with this method. */
  populateObject(
    type: EntityType | undefined,
    method: RequestMethod,
    configuration: MessageConfiguration,
  ): ApiMessage | undefined {
    const messageClass = this.kinds.messageClassOf(type ?? '', method);
    return messageClass && new messageClass(null, configuration);
  }

  /**
   * Queues new messages in place of those that they replace. One that the server may already have taken stays, and goes
   * out before them: only its answer tells what came of it.
   */
  storeMessages(messages: ApiMessage[]): Promise<void> {
    return this.inTurn(async () => {
      const ids = messages.map(({ entityId }) => entityId).filter(Boolean);
      const known = [
        ...(await this.read({ findIn: { entityId: ids } })),
        ...(await this.read({ findIn: { entityParentTwoId: ids } })),
      ];
      const keys = await this.idempotencyKeys.getIds({ findIn: { id: known.map(({ id }) => id) } });
      // A message that has become too old isn't sent again by itself. If it stayed, it could arrive after the one that
      // replaces it.
      const mayHaveArrived = ({ id, backgroundSyncStatusTS }: ApiMessage) =>
        this.inFlight.has(id) || (keys.includes(id) && backgroundSyncStatusTS !== 'archive');

      let queue = known;
      for (const message of messages) {
        message.setKey(this.fileKeys.get(message.entityId) ?? '');
        const whole = queue.find(waiting => !mayHaveArrived(waiting) && waiting.takeIn(message));
        if (whole) {
          // The waiting message also takes in changes that were queued on their own while it was being sent. The new
          // change comes last.
          const earlier = queue.filter(waiting => waiting !== whole && whole.takeIn(waiting));
          whole.takeIn(message);
          queue = queue.filter(waiting => !earlier.includes(waiting));
          // The changed message gets another id. The loop may already have read the old message, and must then find
          // that it is gone.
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
   * Replaces the waiting messages of a sales project, and gives all that now wait. One that the server may have taken
   * stays, and nothing else about its record is queued: only its answer tells what the server still lacks.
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

  /** The waiting messages about these records that the server can't have taken yet. */
  getUntaken(entityIds: string[]): Promise<ApiMessage[]> {
    return this.inTurn(async () => {
      const waiting = await this.read({ findIn: { entityId: entityIds } });
      const tried = await this.idempotencyKeys.getIds({ findIn: { id: waiting.map(({ id }) => id) } });
      return waiting.filter(({ id }) => !this.inFlight.has(id) && !tried.includes(id));
    });
  }

  /** The unsent messages of the background loop, without those that lack an id or have become too old. */
  async getTimesheetPendingMessages(): Promise<ApiMessage[]> {
    try {
      return await this.get(inStates(TO_BE_SENT));
    } catch (error) {
      this.logService.err('getTimesheetPendingMessages()', error);
      return [];
    }
  }

  /** The ids of the unsent messages of the background loop, including those that lack the id of another record. */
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

  /** The messages that "Data errors" shows: they were refused, have failed or have become too old. */
  getFailedMessages(): Promise<ApiMessage[]> {
    return this.get(inStates(FAILED));
  }

  /** Lets the background loop try these messages again, as the technician wishes. */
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

  /**
   * Deletes the messages about a quote that is worked on in Service. They are found by their address, because the quote
   * gets a new local id each time it is opened.
   */
  async clearQuotesInServiceMessages({ companyId, tarVEXId }: { companyId: number; tarVEXId: number }): Promise<void> {
    const messages = await this.get().catch(() => []);
    const address = `companies/${companyId}/quotes/${tarVEXId}`;
    const isOfQuote = (message: ApiMessage) => message.buildFullURL().split(/[/?]/, 4).join('/') === address;
    const ids = messages.filter(one => one.moduleName === 'QS' && isOfQuote(one)).map(({ id }) => id);
    await this.deleteOrLog({ findIn: { id: ids } });
  }

  /** Marks the messages that have waited too long. They are sent only when the technician says so. */
  async clearTimesheetIgnoredMessages(): Promise<void> {
    const limit = formatDate(new Date(Date.now() - ARCHIVE_AFTER_DAYS * 24 * 60 * 60 * 1000), TIME_STAMP);
    const isOld = ({ timestamp }: ApiMessage) => timestamp < limit;
    await this.changeAll(inStates(UNSENT), { backgroundSyncStatusTS: 'archive' }, isOld);
  }

  /**
   * Takes an accepted message off the queue. If the server has given a file its key, other messages about that file get
   * the key, too.
   */
  removeAccepted(message: ApiMessage): Promise<void> {
    const { id, entityId } = message;
    // A file from the server's own list may have no local id. Other messages about it can't be found then.
    const key = entityId && message.getKey();
    return this.inTurn(async () => {
      const others = key ? (await this.read({ filters: { entityId } })).filter(other => other.id !== id) : [];
      for (const other of others) other.setKey(key);
      await this.dbService.write({ removals: [id], rewrites: [{ rows: this.toRows(others), keys: ['id'] }] });
      if (key) this.fileKeys.set(entityId, key);
    });
  }

  /** Drops a refused message if a newer one says everything that it says. Gives whether it was dropped. */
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
   * Whether the server may have taken a message: a refusal deletes the message's key, a failure of the server doesn't.
   * Waits for that deletion, which has only just begun.
   */
  private mayBeBooked({ id }: ApiMessage): Promise<boolean> {
    const { idempotencyKeys } = this;
    return idempotencyKeys.inTurn(async () => (await idempotencyKeys.getCount({ filters: { id } })) > 0);
  }

  /**
   * Stores a message as it is about to be sent. False if it is no longer queued. On a full phone this fails: a message
   * that can't be taken off the queue would be sent again and again.
   */
  prepare(message: ApiMessage): Promise<boolean> {
    return this.inTurn(async () => {
      if (!(await this.getCount({ filters: { id: message.id } }))) return false;
      await this.dbService.write({ rewrites: [{ rows: this.toRows([message]), keys: ['id'] }] });
      return true;
    });
  }

  /** A message and the later ones about the same record. None if the message is no longer queued. */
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
