import { local, model, number, text, uuid, value } from '../../base/store/model';

/** A change of the mobile status of one cost centre. */
export class MobileStatusLog extends model({
  id: uuid(),
  tarVEXId: number('ID'),
  /** When the status was set. */
  date: text('Timestamp'),
  latitude: number('latitude', null),
  longitude: number('longitude', null),
  /** The day of work that the status belongs to. */
  jobCardDate: text('JobcardDate', null),
  statusId: value<number | '' | null>('StatusID', ''),
  isQuote: local<boolean>(),
  companyId: local<number | null>(),
  costCenterId: local<number | null>(),
  projectId: local<number | null>(),
}) {}
