import { extended, local } from '../../base/store/model';
import { ProjectTS } from './project-ts';

export class Job extends extended(ProjectTS, {
  DB_KEY: local('Jobs').notRestored(),
  /** Stands for an activity. Whoever makes one says so each time: a stored record doesn't. */
  isActivity: local(false).notRestored(),
}) {
  /** True means read only. */
  override isAllowEdit(isRestrictInvoiced: boolean, isRestrictArchived: boolean): boolean {
    return this.isActivity || super.isAllowEdit(isRestrictInvoiced, isRestrictArchived);
  }
}
