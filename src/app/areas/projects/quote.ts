import { extended, local } from '../../base/store/model';
import { ProjectTS } from './project-ts';

export class Quote extends extended(ProjectTS, {
  DB_KEY: local('Quotes').notRestored(),
}) {
  /** Meant for jobs only. `isAllowEditQuotes` tells whether a quote is read only. */
  override isAllowEdit(): boolean {
    return true;
  }
}
