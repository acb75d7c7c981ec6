import { extended, local } from '../../base/store/model';
import { ProjectTS } from './project-ts';

export class Job extends extended(ProjectTS, {
  DB_KEY: local('Jobs').notRestored(),
  /**
   * Whether this job stands for an activity. A stored record doesn't bring it back: whoever rebuilds the job sets it
   * again.
   */
  isActivity: local(false).notRestored(),
}) {
  /** Despite the function's name, true means that the job is read only. */
  override isAllowEdit(isRestrictInvoiced: boolean, isRestrictArchived: boolean): boolean {
    return this.isActivity || super.isAllowEdit(isRestrictInvoiced, isRestrictArchived);
  }
}
