import { Injectable, inject } from '@angular/core';
import { MessageConfiguration } from '../basics/message-configuration';
import { ServerRecord } from '../store/server-record';
import { ApiMessage, RequestMethod } from './api-message';
import { ApiMessageDbService } from './api-message-db.service';
import { MESSAGE_KINDS } from './message-kinds';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

interface NewRecord {
  id: string;
  tarVEXId: number;
}

/** A sales project, with the customer and site that are created together with it. */
interface ProjectToSend {
  id: string;
  customerDetails: NewRecord | null;
  siteDetails: NewRecord | null;
}

type Configurations = MessageConfiguration | MessageConfiguration[];

/** Makes messages of changes and queues them. It fails when a change could not be queued. */
@Injectable({ providedIn: 'root' })
export class ApiMessageService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly kinds = inject(MESSAGE_KINDS);
  private readonly sender = inject(TimeSheetAPIMessageService);

  createPostMessage(configurations: Configurations): Promise<ApiMessage[]> {
    return this.createMessage(configurations, () => 'post');
  }

  createPatchMessage(configurations: Configurations): Promise<ApiMessage[]> {
    return this.createMessage(configurations, () => 'patch');
  }

  createDeleteMessage(configurations: Configurations): Promise<ApiMessage[]> {
    return this.createMessage(configurations, () => 'delete');
  }

  /** Records that are on the server are patched, others posted. */
  async createMessage(configurations: Configurations, method = methodOf): Promise<ApiMessage[]> {
    const made = await Promise.allSettled([configurations].flat().map(change => this.makeMessages(change, method)));
    const messages = await this.storeMessages(made.flatMap(one => (one.status === 'fulfilled' ? one.value : [])));
    // A change of which no message can be made must not hold back the others.
    const failed = made.find(one => one.status === 'rejected');
    if (failed) throw failed.reason;
    return messages;
  }

  /** Makes messages without queuing them, which `storeMessages` does. */
  async makeMessages(configurations: Configurations, method = methodOf): Promise<ApiMessage[]> {
    const changes = [configurations].flat();
    if (!changes.length) return [];
    await this.kinds.load();
    return changes.map(configuration => this.make(configuration, method));
  }

  async storeMessages(messages: ApiMessage[]): Promise<ApiMessage[]> {
    if (!messages.length) return [];
    // Queued before anything else happens, because the app may end at any moment.
    await this.apiMessageDbService.storeMessages(messages);
    // Messages that were given up get another chance.
    await this.apiMessageDbService.updateIgnoredAndWaitingInfoToPendingStatus().catch(() => undefined);
    void this.sender.setIsMessageAvailable(true);
    return messages;
  }

  async deleteMessagesByEntityId(entityId: string): Promise<void> {
    await this.apiMessageDbService.delete({ filters: { entityId } });
  }

  /** Deletes the waiting messages of a project. Those of its new customer and site stay, and are sent. */
  async deleteProjectMessages(project: ProjectToSend): Promise<void> {
    const messages = await this.getProjectMessages(project, true);
    await this.apiMessageDbService.delete({ findIn: { id: messages.map(({ id }) => id) } });
  }

  async getMessageByEntityId(entityId: string): Promise<ApiMessage | undefined> {
    return (await this.apiMessageDbService.get({ filters: { entityId } })).at(-1);
  }

  /**
   * The waiting messages of a project, in the order in which they must be sent: its new customer, its new site, the
   * project.
   */
  async getProjectMessages(
    project: ProjectToSend | undefined,
    isProjectOnly = false,
    isAllStates = false,
  ): Promise<ApiMessage[]> {
    if (!project) return [];
    const messages = await this.apiMessageDbService.get(
      isAllStates ? {} : { filters: { status: 'failed', isTimeSheet: false } },
    );
    const own = messages.filter(({ entity }) => entity?.projectId === project.id);
    if (isProjectOnly) return own;
    const creationOf = (record: NewRecord | null) => {
      if (!record || record.tarVEXId) return [];
      const [first, ...later] = messages.filter(message => message.isPostMessage() && message.entityId === record.id);
      // The latest message has the current data. It gets the id of the first one, by which the server may already know
      // it.
      return first ? [Object.assign(later.at(-1) ?? first, { id: first.id })] : [];
    };
    return [...creationOf(project.customerDetails), ...creationOf(project.siteDetails), ...own];
  }

  private make(configuration: MessageConfiguration, methodFor: typeof methodOf): ApiMessage {
    const type = configuration.entityType ?? this.kinds.entityTypeOf(configuration.entityObj);
    const method = methodFor(configuration);
    const message = this.apiMessageDbService.populateObject(type, method, configuration);
    if (!message) throw new Error(`message-classes.ts has no ${method} of ${type ?? 'this record'}.`);
    // A copy, because pages go on changing the records that the message was made of.
    return this.apiMessageDbService.createObject(JSON.parse(JSON.stringify(message)));
  }
}

function methodOf({ entityObj, isDeleteMsg, isPatchMsg }: MessageConfiguration): RequestMethod {
  if (isDeleteMsg) return 'delete';
  if (isPatchMsg) return 'patch';
  return Number((entityObj as ServerRecord)['getTarVEXId']?.()) > 0 ? 'patch' : 'post';
}
