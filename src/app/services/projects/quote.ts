import { ProjectTS } from './project-ts';

export class Quote extends ProjectTS {
  readonly DB_KEY = 'Quotes';

  /** A rule of jobs; `isAllowEditQuotes` is the one of quotes. */
  override isAllowEdit(): boolean {
    return true;
  }
}
