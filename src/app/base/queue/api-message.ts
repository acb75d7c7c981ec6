import { TIME_STAMP, formatDate } from '../basics/dates';
import { EntityType, SENT_WITH_PROJECT } from '../basics/entity-type';
import type { MessageConfiguration } from '../basics/message-configuration';
import { local, model, uuid } from '../store/model';
import { ServerRecord } from '../store/server-record';
import type { MessageEntity, ProjectOfMessage } from './message-entity';

export type RequestMethod = 'post' | 'patch' | 'delete';

export type SyncState =
  | 'pending'
  /** The last attempt failed, and another one follows. */
  | 'failed'
  /**
   * Refused for good, or failed at every attempt. The message waits for the next write, the next refresh or the
   * technician.
   */
  | 'ignore'
  /** Waits for the id that the server gives to another record. */
  | 'waitingInfo'
  /** Too old or too doubtful to be sent without the technician's word. */
  | 'archive';

/** After so many days, a message is sent only when the technician says so. */
export const ARCHIVE_AFTER_DAYS = 7;

/** One write that is queued for the server, as it will be sent. */
export class ApiMessage extends model({
  id: uuid(),
  type: local<{ type: RequestMethod | '' }>({ type: '' }),
  /** The address, without the part that names the company. */
  url: local('').as('URL'),
  timestamp: local(() => formatDate(null, TIME_STAMP)),
  /** "failed" also stands for a message that was never sent. "successful" means that the server has accepted it. */
  status: local<'failed' | 'successful'>('failed'),
  body: local<unknown>({}),
  /** The bodies of other attempts that got no answer. The server may have taken one of them. */
  otherTries: local<ServerRecord[]>([]),
  errMsg: local(''),
  /** The job, quote or activity that `getProject` of the entity gives. */
  projectId: local<ProjectOfMessage['projectId']>(null),
  messageType: local<ProjectOfMessage['messageType']>(),
  /** Whether the background loop sends the message. Otherwise the sales pages do. */
  isTimeSheet: local(false),
  backgroundSyncStatusTS: local<SyncState>('pending'),
  syncAttempts: local(0),
  /**
   * Whether the server has answered the last attempt without taking the message. No answer, or one that says nothing
   * about the message, doesn't count.
   */
  isRefused: local(false),
  errorCode: local<number | null>(),
  entity: local<MessageEntity>(),
  // Copies of what stands elsewhere in the message, by which the queue is searched.
  entityId: local<string>(''),
  entityType: local<EntityType | ''>(''),
  apiType: local<RequestMethod | ''>(''),
  entityParentOneId: local<string | null>(null),
  entityParentTwoId: local<string | null>(null),
  moduleName: local(''),
}) {
  buildFullURL(): string {
    return `companies/${this.entity?.companyId ?? ''}${this.url}`;
  }

  isPostMessage(): boolean {
    return this.type.type === 'post';
  }

  isPatchMessage(): boolean {
    return this.type.type === 'patch';
  }

  isDeleteMessage(): boolean {
    return this.type.type === 'delete';
  }

  /** Whether the background loop may send this message. */
  isPending(): boolean {
    return ['pending', 'failed'].includes(this.backgroundSyncStatusTS);
  }

  setAsSuccessful(): void {
    this.status = 'successful';
  }

  setAsFailed(): void {
    this.status = 'failed';
  }

  /** Makes the body anew from the record. */
  mapBody(): void {}

  /** The key by which the server knows a file. Empty until the server has the file. */
  getKey(): string {
    return this.entity?.entityObj[this.entity.getKeyField()] ?? '';
  }

  setKey(key: string): void {
    if (!this.entity || !key || key === this.getKey()) return;
    this.entity.entityObj[this.entity.getKeyField()] = key;
    this.remake();
  }

  /** Makes the address and body again after the record has changed, for example when it has got its server id. */
  remake(): void {
    this.url = this.entity!.getURL(!this.isPostMessage());
    this.mapBody();
  }

  /** Whether the record is on the server, which knows a file by its key. */
  isRecordOnServer(): boolean {
    return !!(this.entity?.getKeyField() ? this.getKey() : this.entity?.tarVEXId);
  }

  /**
   * Whether the message sets a state, instead of adding something to the record. A later message that replaces it then
   * also corrects what the server may have taken of it.
   */
  setsState(): boolean {
    return this.isPatchMessage();
  }

  /** Whether this message says everything that the waiting one says, so that the waiting one isn't needed. */
  replaces(waiting: ApiMessage): boolean {
    return (this.isDeleteMessage() || !waiting.isDeleteMessage()) && this.isSameRecord(waiting);
  }

  /** Whether this message only undoes what the earlier one reports. */
  undoes(_earlier: ApiMessage): boolean {
    return false;
  }

  isSameRecord({ entityId, entityType }: ApiMessage): boolean {
    return !!this.entityId && entityId === this.entityId && entityType === this.entityType;
  }

  saysTheSame(other: ApiMessage): boolean {
    const contentOf = ({ apiType, url, body }: ApiMessage) => JSON.stringify([apiType, url, body]);
    return this.isSameRecord(other) && contentOf(this) === contentOf(other);
  }

  /**
   * Whether the earlier message must arrive before this one. A refused one only holds back its own kind: a fault in the
   * materials of a schedule doesn't concern its time.
   */
  follows(earlier: ApiMessage): boolean {
    const { entityId, entityType, errorCode } = earlier;
    if (entityType === this.entityType) return this.isSameRecord(earlier);
    return !!this.entityId && entityId === this.entityId && !errorCode;
  }

  /** Takes a later change into this message, if that is possible. The change then needs no message of its own. */
  takeIn(_change: ApiMessage): boolean {
    return false;
  }

  /** Takes over what only the replaced message knows. */
  takeOver(_replaced: ApiMessage): void {}
}

interface Entity<T> extends MessageEntity {
  getRecord(): T | undefined;
}

type EntityClass<T, E extends Entity<T>> = new (
  stored?: ServerRecord | null,
  configuration?: MessageConfiguration,
) => E;

/** The base class for messages of one kind and one method. */
function messageOf<T, E extends Entity<T>>(method: RequestMethod, entityClass: EntityClass<T, E>) {
  return class extends ApiMessage {
    declare entity: E;

    constructor(stored?: ServerRecord | null, configuration?: MessageConfiguration) {
      super(stored ?? undefined);
      this.entity = new entityClass(stored?.['entity'], configuration);
      if (stored) return;
      this.id = configuration?.messageId ?? this.id;
      const { id, type, entityParentOneId, entityParentTwoId, moduleName } = this.entity;
      this.type = { type: method };
      this.apiType = method;
      this.entityId = id;
      this.entityType = type;
      this.entityParentOneId = entityParentOneId;
      this.entityParentTwoId = entityParentTwoId;
      this.moduleName = moduleName;
      Object.assign(this, this.entity.getProject());
      this.isTimeSheet = !SENT_WITH_PROJECT.includes(type);
      this.remake();
    }

    override mapBody(): void {
      const record = this.entity.getRecord();
      if (record) this.body = this.bodyOf(record);
    }

    bodyOf(_record: T): unknown {
      return {};
    }
  };
}

export const PostMessage = <T, E extends Entity<T>>(entityClass: EntityClass<T, E>) => messageOf('post', entityClass);
export const PatchMessage = <T, E extends Entity<T>>(entityClass: EntityClass<T, E>) => messageOf('patch', entityClass);
export const DeleteMessage = <T, E extends Entity<T>>(entityClass: EntityClass<T, E>) =>
  messageOf('delete', entityClass);
