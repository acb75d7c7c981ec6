import { extended, local } from '../../base/store/model';
import { ProjectTS } from './project-ts';

export class Quote extends extended(ProjectTS, {
  DB_KEY: local('Quotes').notRestored(),
}) {
  /** This rule is for jobs. `isAllowEditQuotes` is the one for quotes. */
  override isAllowEdit(): boolean {
    return true;
  }
}
