import { ApiMessage, PostMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { AuditCompletion } from './audit-completion';

class AuditEntity extends entityOf('audits', AuditCompletion) {
  override getProject(): ProjectOfMessage {
    return { projectId: this.tarVEXId, messageType: this.entityObj['isQuote'] ? 'Quote' : 'Job' };
  }

  override getURL(): string {
    return '/audits/?module=SE';
  }
}

export class AuditPostMessage extends PostMessage(AuditEntity) {
  override bodyOf({ tarVEXId, costCenterId, auditComplitionData, isQuote }: AuditCompletion): object {
    return {
      JobID: tarVEXId,
      DepartmentSectionId: costCenterId,
      JSACompletions: auditComplitionData,
      IsQuote: isQuote,
    };
  }

  /** The audits of a project go out in turn. A fail that arrived after a later pass would ask for the audit again. */
  override follows({ entityType, projectId, messageType }: ApiMessage): boolean {
    return entityType === this.entityType && projectId === this.projectId && messageType === this.messageType;
  }
}
