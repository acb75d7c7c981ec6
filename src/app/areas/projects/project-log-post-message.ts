import { MessageConfiguration } from '../../base/basics/message-configuration';
import { PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { ProjectLogMessage } from './project-log-message';

class ProjectLogEntity extends entityOf('project-logs', ProjectLogMessage) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.tarVEXId = this.entityObj['projectID'] ?? 0;
  }

  override getURL(): string {
    return `/projectLogs/?module=${this.entityObj['moduleName']}`;
  }
}

export class ProjectLogPostMessage extends PostMessage(ProjectLogEntity) {
  override bodyOf({ message, projectID, isQuote, employeeID, moduleName, date }: ProjectLogMessage): object {
    return { message, projectID, isQuote, employeeID, moduleName, date };
  }
}
