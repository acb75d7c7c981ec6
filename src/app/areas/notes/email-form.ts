import { model, number, text, uuid, value } from '../../base/store/model';

/** A template of the back office for the e-mail that carries a quote. */
export class EmailForm extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('FormName').as('FormName'),
  companyId: value<number | ''>('FormCompanyID', ''),
  templateType: text('TemplateType', 'csv'),
  /** What it is offered for: 1 every project but those of Service, 2 only those, 3 every project. */
  show: number('Show', 3).as('ShowValue'),
}) {}
