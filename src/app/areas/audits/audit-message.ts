import { PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { AuditCompletion } from './audit-completion';

class AuditEntity extends entityOf('audits', AuditCompletion) {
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
}
