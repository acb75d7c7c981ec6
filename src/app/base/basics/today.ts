import { formatDate } from './dates';

/** Keeps a page that shows today up to date when a new day begins. */
export class Today {
  private last = formatDate();

  /** The day to show from now on: today if the page showed today, otherwise the day that was chosen. */
  follow(shown: string): string {
    const before = this.last;
    this.last = formatDate();
    return shown === before ? this.last : shown;
  }
}
