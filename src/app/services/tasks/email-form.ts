import { model, number, text, uuid, value } from '../store/model';

/** A template of the back office for the e-mail that carries a quote. */
export class EmailForm extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('FormName').as('FormName'),
  companyId: value<number | ''>('FormCompanyID', ''),
  templateType: text('TemplateType', 'csv'),
  /** Offered for 1 all but service projects, 2 service projects, 3 every project. */
  show: number('Show', 3).as('ShowValue'),
}) {}
