import { TableService } from '../store/table.service';
import { Row } from '../store/table-types';

/**
 * A table whose records are also made on the device. The server learns of them with the project that they are for; until
 * then they are drafts, which no download takes away.
 */
export abstract class MadeHereTableService<T extends object> extends TableService<T> {
  override getIsDraft(): boolean {
    return true;
  }

  /** Older versions had no column that says so. */
  override async migrateData(): Promise<void> {
    await super.migrateData();
    await this.updateOnCondition({ draft: 1 }, { filters: { tarVEXId: 0 } });
  }

  /** For a record that was made here. A download may have brought it before, and then that copy goes. */
  setServerId(id: string, tarVEXId: number): Promise<void> {
    return this.inTurn(async () => {
      const [stored] = await this.getRecordsBySqlQuery({ filters: { id } });
      if (!stored) return;
      const known = await this.dbService.select({ filters: { tarVEXId } }, ['id']);
      await this.dbService.write({
        removals: known.map(row => row['id'] as string).filter(other => other !== id),
        rewrites: [{ rows: this.toRows([{ ...stored, tarVEXId }]), keys: ['id'] }],
      });
    });
  }

  protected override toRows(records: object[]): Row[] {
    return super.toRows(records).map(row => ({ ...row, draft: Number(!row['tarVEXId']) }));
  }
}
