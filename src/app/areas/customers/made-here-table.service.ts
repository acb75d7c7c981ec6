import { Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';

/**
 * A table whose records are also made on the device. The server learns of them with the project that they are for; until
 * then they are drafts, which no download takes away.
 */
export abstract class MadeHereTableService<T extends object> extends TableService<T> {
  override getIsDraft(): boolean {
    return true;
  }

  /** Marks the drafts among the records of older versions, which had no `draft` column. */
  override async migrateData(): Promise<void> {
    await super.migrateData();
    await this.updateOnCondition({ draft: 1 }, { filters: { tarVEXId: 0 } });
  }

  protected override toRows(records: object[]): Row[] {
    return super.toRows(records).map(row => ({ ...row, draft: Number(!row['tarVEXId']) }));
  }
}
