import { QueryOptions } from './table-types';
import { TableService } from './table.service';

/** A small table whose records stay in memory. While it is empty it is read anew each time. */
export abstract class KeptTableService<T extends object> extends TableService<T> {
  private kept?: Promise<T[]>;

  /** Everything in the table. What can't be read counts as empty. */
  async loadData(): Promise<T[]> {
    const reading = (this.kept ??= super.get());
    const records = await reading.catch(error => {
      this.logService.err(`${this.DB_KEY} can't be read`, error);
      return [];
    });
    if (!records.length && this.kept === reading) this.kept = undefined;
    return records;
  }

  override get(options: QueryOptions<T> & { returnFirst: true }): Promise<T | undefined>;
  override get(options?: QueryOptions<T>): Promise<T[]>;
  override get(options?: QueryOptions<T>): Promise<T[] | T | undefined> {
    return options ? super.get(options) : this.loadData();
  }

  override resetCachedData(): void {
    super.resetCachedData();
    this.kept = undefined;
  }
}
