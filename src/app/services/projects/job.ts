import { ProjectTS } from './project-ts';

export class Job extends ProjectTS {
  readonly DB_KEY = 'Jobs';
  /** Stands for an activity. Whoever makes one says so each time: a stored record doesn't. */
  isActivity = false;

  /** True means read only. */
  override isAllowEdit(isRestrictInvoiced: boolean, isRestrictArchived: boolean): boolean {
    return this.isActivity || super.isAllowEdit(isRestrictInvoiced, isRestrictArchived);
  }
}
