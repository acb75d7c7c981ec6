import { model, number, text } from '../../base/store/model';
import { labourTypeId } from './labour-type-id';

/** What a technician spends time on that is no job or quote. */
export class Activity extends model({
  tarVEXId: number('Id', null).as('Id'),
  name: text('Name'),
  scheduleColor: text('ScheduleColor'),
  companyId: number('CompanyId', null),
  labourTypeId: labourTypeId(),
}) {}
