import type { EntityType } from '../basics/entity-type';
import type { MessageConfiguration, StockMaterialOptions } from '../basics/message-configuration';
import { local, model } from '../store/model';
import { ServerRecord } from '../store/server-record';
import { ModelClass } from '../store/table-types';

export interface ProjectOfMessage {
  /** The server's id of the job, quote or activity. */
  projectId: number | null;
  messageType: 'Quote' | 'Job' | 'Activity';
}

/** The record that a message writes, and what it belongs to. */
export class MessageEntity extends model({
  /** The record's local id. */
  id: local<string>(''),
  type: local<EntityType | ''>(''),
  companyId: local<number>(0),
  /** 0 while the server doesn't know the record. */
  tarVEXId: local<number>(0),
  entityObj: local<ServerRecord>({}),
  /** Local ids and records of the project and cost centre that the record belongs to. */
  projectId: local<string | null>(''),
  projectObj: local<ServerRecord>({}),
  costCenterId: local<string>(''),
  costCenterObj: local<ServerRecord>({}),
  entityParentOneId: local<string | null>(null),
  entityParentTwoId: local<string | null>(null),
  activityId: local<number>(0),
  otherData: local<StockMaterialOptions | null>(null),
  moduleName: local<string>(''),
}) {
  /** The job, quote or activity whose unsent messages are counted. */
  getProject(): ProjectOfMessage | undefined {
    return undefined;
  }

  /** The field for the key that the server gives to a file in place of an id. Empty for records that aren't files. */
  getKeyField(): string {
    return '';
  }

  /** The path below the company. It ends with the record's own id if that is wanted. */
  getURL(_withId: boolean): string {
    return '';
  }

  /**
   * Leaves out the project and the cost centre, which were only needed to make the address and body. A project may be
   * too large for a row that Android can read.
   */
  toJSON(): object {
    return { ...this, projectObj: undefined, costCenterObj: undefined };
  }
}

/** The base class for the entities of one kind of message, whose records all have the same model. */
export function entityOf<T extends object>(type: EntityType, recordClass: ModelClass<T>) {
  return class extends MessageEntity {
    constructor(stored?: ServerRecord | null, configuration?: MessageConfiguration) {
      super(stored ?? undefined);
      this.type ||= type;
      if (configuration) this.take(configuration);
      else this.entityObj = this.restore(this.entityObj);
    }

    /** The record. Undefined if the message was made with a record of another model. */
    getRecord(): T | undefined {
      return this.entityObj instanceof recordClass ? this.entityObj : undefined;
    }

    take({ entityObj, projectObj, costCenterObj }: MessageConfiguration): void {
      const record: ServerRecord = entityObj;
      this.entityObj = record;
      this.id = record['id'] ?? '';
      this.tarVEXId = Number(record['getTarVEXId']?.() ?? 0);
      this.companyId = record['companyId'] ?? record['companyID'] ?? 0;
      if (projectObj) {
        this.companyId = projectObj.companyId;
        this.projectId = this.entityParentOneId = projectObj.id;
        this.projectObj = projectObj;
      }
      if (costCenterObj) {
        this.costCenterId = this.entityParentTwoId = costCenterObj.id;
        this.costCenterObj = costCenterObj;
      }
    }

    restore(stored: ServerRecord): T {
      return new recordClass(stored);
    }
  };
}
