import { flag, local, model, number, text } from '../../base/store/model';

/** A group of catalogue items or of pre-builds. */
export class CatalogueGroup extends model({
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  name: text('Name'),
  /** 0 at the top. */
  parentTarVEXId: number('ParentId'),
  displayOrder: number('DisplayOrder'),
  archived: flag('Archived'),
  /** Known by the table that it comes from. */
  type: local<'catalogue' | 'prebuild'>(),
}) {}
