import { flag, model, number, text } from '../../base/store/model';

/** How often an asset is tested: years, months and days add up to the time between two tests. */
export class ServiceLevel extends model({
  tarVEXId: number('Id', null),
  name: text('Name', null),
  companyId: number('CompanyId', null),
  years: number('Years', null),
  months: number('Months', null),
  days: number('Days', null),
  archived: flag('Archived'),
}) {}
