import { extended, local } from '../../base/store/model';
import { ProjectTS } from './project-ts';

export class Quote extends extended(ProjectTS, {
  DB_KEY: local('Quotes').notRestored(),
}) {
  /** Applies only to jobs. Whether a quote is read only is told by `isAllowEditQuotes`. */
  override isAllowEdit(): boolean {
    return true;
  }
}
