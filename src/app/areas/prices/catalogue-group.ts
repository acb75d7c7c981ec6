import { flag, local, model, number, text } from '../../base/store/model';

/** A group of catalogue items or of pre-builds. */
export class CatalogueGroup extends model({
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  name: text('Name'),
  /** The server's id of the group around this one, or 0 at the top. */
  parentTarVEXId: number('ParentId'),
  displayOrder: number('DisplayOrder'),
  archived: flag('Archived'),
  /** Whether this is a group of catalogue items or of pre-builds. The table that holds the group sets this. */
  type: local<'catalogue' | 'prebuild'>(),
}) {}
