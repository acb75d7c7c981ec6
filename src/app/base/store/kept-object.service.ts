import { QueryOptions } from './table-types';
import { SingleObjectTableService } from './table.service';

/**
 * A table whose one object stays in memory. `update` starts from what is stored when its turn comes, so nobody writes
 * back what somebody else has changed meanwhile.
 */
export abstract class KeptObjectService<T extends object> extends SingleObjectTableService<T> {
  private kept?: Promise<T | null>;

  /** What `update` starts from while nothing is stored. */
  abstract create(): T;

  override get(options: QueryOptions<T> & { returnFirst: true }): Promise<T | undefined>;
  override get(): Promise<T | null>;
  override async get(): Promise<T | null | undefined> {
    return this.getKept();
  }

  /** The stored object, without what a subclass adds to `get`. */
  protected async getKept(): Promise<T | null> {
    this.kept ??= this.read();
    try {
      const object = await this.kept;
      if (!object) this.kept = undefined;
      return object;
    } catch (error) {
      this.kept = undefined;
      throw error;
    }
  }

  override update(fields: Partial<T>): Promise<void> {
    return this.change(() => fields);
  }

  override resetCachedData(): void {
    super.resetCachedData();
    this.kept = undefined;
  }

  /** Like `update`, but the new fields can depend on the stored object. If there are none, nothing is written. */
  protected async change(getFields: (stored: T) => Partial<T> | undefined): Promise<void> {
    await this.inTurn(async () => {
      const stored = (await this.getKept()) ?? this.create();
      const fields = getFields(stored);
      if (fields) await this.write({ ...stored, ...fields });
    });
  }

  /** The stored object. If it can't be read, that is logged and the object counts as missing. */
  protected async getIfReadable(): Promise<T | null> {
    try {
      return await this.get();
    } catch (error) {
      this.logService.err(`${this.DB_KEY} can't be read`, error);
      return null;
    }
  }

  protected read(): Promise<T | null> {
    return super.get();
  }
}
