import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, PatchMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { Job } from './job';
import { ProjectTS } from './project-ts';
import { Quote } from './quote';

class ServiceProjectEntity extends entityOf('service-project', ProjectTS) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    // Without an id, no message replaces another: each says only what has changed.
    this.id = '';
  }

  override restore(stored: ServerRecord): ProjectTS {
    return stored['isQuote'] ? new Quote(stored) : new Job(stored);
  }

  override getProject(): ProjectOfMessage {
    return { projectId: this.tarVEXId, messageType: this.entityObj['isQuote'] ? 'Quote' : 'Job' };
  }

  override getURL(withId: boolean): string {
    const kind = this.entityObj['isQuote'] ? 'quotes' : 'jobs';
    return `/${kind}/${withId ? this.tarVEXId : ''}?module=SE&appVersion=${UserService.appVersion}`;
  }
}

export class ServiceProjectPatchMessage extends PatchMessage(ServiceProjectEntity) {
  override bodyOf(project: ProjectTS): object {
    const { hasDescriptionChanged, hasNotesChanged, hasOrderNoChanged } = project;
    return {
      ...(hasDescriptionChanged && { Description: project.notes }),
      ...(hasNotesChanged && { Notes: project.jobNotes }),
      ...(hasOrderNoChanged && { OrderNo: project.orderNo }),
    };
  }

  override follows({ entityType, projectId, messageType }: ApiMessage): boolean {
    return entityType === this.entityType && projectId === this.projectId && messageType === this.messageType;
  }
}
