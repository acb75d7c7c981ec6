import { AuditCompletion } from '../../audits/audit-completion';
import { PostMessage } from '../api-message';
import { entityOf } from '../message-entity';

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
