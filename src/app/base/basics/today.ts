import { formatDate } from './dates';

/** Keeps a page that shows today on today, also when a new day has begun. */
export class Today {
  private last = formatDate();

  /** The day to show in place of the shown one, which stays if it was chosen. */
  follow(shown: string): string {
    const before = this.last;
    this.last = formatDate();
    return shown === before ? this.last : shown;
  }
}
