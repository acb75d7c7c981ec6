import { ApiMessage } from '../../base/queue/api-message';
import { ServerRecord } from '../../base/store/server-record';

// Once the server has the project, no message can change these fields. Changes to all others can be sent later.
const OWNER = ['CompanyId', 'CustomerId', 'SiteId'];
const FIXED = [...OWNER, 'RequestNo', 'OrderNo', 'DueDate', 'TechnicianId'];

/** The body with which a new project was sent, and its company. */
export type ProjectTry = ServerRecord;

export const tryOf = ({ entity, body }: ApiMessage): ProjectTry => ({
  CompanyId: entity!.companyId,
  ...(body as ServerRecord),
});

const countDifferences = (names: string[], one: ProjectTry, other: ProjectTry): number =>
  names.filter(name => (one[name] || '') !== (other[name] || '')).length;

export const canBecome = (one: ProjectTry, other: ProjectTry): boolean => !countDifferences(FIXED, one, other);

export const hasSameOwner = (one: ProjectTry, other: ProjectTry): boolean => !countDifferences(OWNER, one, other);

/** The try that created the project: the one that differs least from the server's copy. */
export const findMade = (tries: ProjectTry[], copy: ProjectTry): ProjectTry =>
  tries.reduce((best, one) => (countDifferences(FIXED, one, copy) < countDifferences(FIXED, best, copy) ? one : best));
