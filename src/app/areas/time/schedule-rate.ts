import { flag, model, number, text } from '../../base/store/model';

/** A labour type: the rate at which time is recorded. */
export class ScheduleRate extends model({
  tarVEXId: number('Id', null).as('Id'),
  name: text('Name'),
  companyId: number('CompanyId', null),
  showInMobile: flag('ShowInMobile', null),
  activityOnly: flag('ActivityOnly', null),
}) {}
