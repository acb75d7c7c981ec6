import { extended, local } from '../../base/store/model';
import { ProjectTS } from './project-ts';

export class Quote extends extended(ProjectTS, {
  DB_KEY: local('Quotes').notRestored(),
}) {
  /** A rule of jobs; `isAllowEditQuotes` is the one of quotes. */
  override isAllowEdit(): boolean {
    return true;
  }
}
