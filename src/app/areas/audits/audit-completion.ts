import { local, model } from '../../base/store/model';

/** When an audit is done: before or after the work. */
export const AUDIT_BEFORE = 1;
export const AUDIT_AFTER = 0;

/** What an answer can make of an audit: "end" passes it early, "fail" fails its whole group. */
export type AuditResult = 'end' | 'fail';

export const AUDIT_STATUS_PASSED = 20;
export const AUDIT_STATUS_FAILED = 21;

/** The mobile statuses that a cost centre takes when its audits are done. */
export const PRE_AUDIT_COMPLETED_STATUS_ID = 43;
export const POST_AUDIT_COMPLETED_STATUS_ID = 54;

/** The answers to a group of audits, on their way to the server. */
export class AuditCompletion extends model({
  id: local<string>(),
  /** The server's id of the job or quote. */
  tarVEXId: local<number | null>(),
  companyId: local<number | null>(),
  costCenterId: local<number | null>(),
  auditComplitionData: local<object[]>(),
  isQuote: local<boolean>(),
}) {}
