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
  /** Refused or failed twice; it waits for the next write, the next refresh or the technician. */
  | 'ignore'
  /** For an id that the server gives to another record. */
  | 'waitingInfo'
  /** Too old or too doubtful to be sent without the technician's word. */
  | 'archive';

/** Older messages are sent only when the technician says so. */
export const ARCHIVE_AFTER_DAYS = 7;

/** One write that is queued for the server, as it will be sent. */
export class ApiMessage extends model({
  id: uuid(),
  type: local<{ type: RequestMethod | '' }>({ type: '' }),
  /** Below the company. */
  url: local('').as('URL'),
  timestamp: local(() => formatDate(null, TIME_STAMP)),
  /** "failed" until the server has accepted it. */
  status: local<'failed' | 'successful'>('failed'),
  body: local<unknown>({}),
  /** What it said in other attempts that got no answer, where the server may have taken one of those. */
  otherTries: local<ServerRecord[]>([]),
  errMsg: local(''),
  /** What `getProject` of its entity says. */
  projectId: local<ProjectOfMessage['projectId']>(null),
  messageType: local<ProjectOfMessage['messageType']>(),
  /** Sent in the background; otherwise by the sales pages. */
  isTimeSheet: local(false),
  backgroundSyncStatusTS: local<SyncState>('pending'),
  syncAttempts: local(0),
  /** The server has answered the last attempt, and not taken it. */
  isRefused: local(false),
  errorCode: local<number | null>(),
  entity: local<MessageEntity>(),
  // Copies that the queue is searched by.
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

  /** Whether the background loop may send it. */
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

  /** What the server knows a file by, once it has it. */
  getKey(): string {
    return this.entity?.entityObj[this.entity.getKeyField()] ?? '';
  }

  setKey(key: string): void {
    if (!this.entity || !key || key === this.getKey()) return;
    this.entity.entityObj[this.entity.getKeyField()] = key;
    this.remake();
  }

  /** Once its record knows more than when it was queued. */
  remake(): void {
    this.url = this.entity!.getURL(!this.isPostMessage());
    this.mapBody();
  }

  /** Whether the record is on the server, which knows a file by its key. */
  isRecordOnServer(): boolean {
    return !!(this.entity?.getKeyField() ? this.getKey() : this.entity?.tarVEXId);
  }

  /**
   * Whether it states how its record is to be, instead of adding to it. A message that replaces it then also corrects
   * what the server may have taken of it.
   */
  setsState(): boolean {
    return this.isPatchMessage();
  }

  /** Whether it says all that the waiting message would say, so that one of them is enough. */
  replaces(waiting: ApiMessage): boolean {
    return (this.isDeleteMessage() || !waiting.isDeleteMessage()) && this.isSameRecord(waiting);
  }

  /** Whether it is only there to undo what the earlier message reports. */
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
   * Whether the earlier message must arrive before it. One that the server refuses holds back only those of its kind:
   * what is wrong with the materials of a schedule doesn't concern its time.
   */
  follows(earlier: ApiMessage): boolean {
    const { entityId, entityType, errorCode } = earlier;
    if (entityType === this.entityType) return this.isSameRecord(earlier);
    return !!this.entityId && entityId === this.entityId && !errorCode;
  }

  /** Takes a later change into what is still to be sent, if it can: the change then needs no message of its own. */
  takeIn(_change: ApiMessage): boolean {
    return false;
  }

  /** What a message that this one replaces knows and it doesn't. */
  takeOver(_replaced: ApiMessage): void {}
}

interface Entity<T> extends MessageEntity {
  getRecord(): T | undefined;
}

type EntityClass<T, E extends Entity<T>> = new (
  stored?: ServerRecord | null,
  configuration?: MessageConfiguration,
) => E;

/** The base of a kind's messages with one method. */
function messageOf<T, E extends Entity<T>>(method: RequestMethod, entityClass: EntityClass<T, E>) {
  return class extends ApiMessage {
    declare entity: E;

    /** With a stored message it is rebuilt as it was, without one it is made for the configuration. */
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
