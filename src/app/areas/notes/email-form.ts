import { model, number, text, uuid, value } from '../../base/store/model';

/** A template of the back office for the e-mail that carries a quote. */
export class EmailForm extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('FormName').as('FormName'),
  companyId: value<number | ''>('FormCompanyID', ''),
  templateType: text('TemplateType', 'csv'),
  /** The projects for which the template is offered: 1 all but those of Service, 2 only those of Service, 3 all. */
  show: number('Show', 3).as('ShowValue'),
}) {}
