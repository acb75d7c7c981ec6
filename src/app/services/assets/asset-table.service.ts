import { containing } from '../store/containing';
import { ServerRecord } from '../store/server-record';
import { sortedBy } from '../store/sorted-by';
import { TableService } from '../store/table.service';
import { Condition, ModelClass, QueryOptions, Row, Value } from '../store/table-types';
import type { AssetTypeDBService } from './asset-type-db.service';

/** What the tables of the sites' and of the cost centres' assets have in common. A site may have thousands. */
export abstract class AssetTableService<T extends object> extends TableService<T> {
  protected abstract readonly assetTypeDBService: AssetTypeDBService;

  /** What the server has taken in this run of the app. A list that it was asked for before lacks them. */
  private readonly justMade = new Set<number>();

  override getIsDraft(): boolean {
    return true;
  }

  /** A draft stays even where the server's list, which may be that of a week, lacks it. */
  override getApiTarvexIds(): Promise<number[]> {
    return this.getTarvexIds({ filters: { draft: 1 } });
  }

  async deleteAssets(tarVEXId: number[]): Promise<void> {
    await this.delete({ filters: { draft: 0 }, findIn: { tarVEXId } });
  }

  /** The server has these records as they are here. */
  async changeDraftStatusFalse({ assets = [] }: { assets?: ServerRecord[] }): Promise<void> {
    const tarVEXId = assets.flatMap(asset => asset['tarVEXId'] || []);
    await this.changeStored({ findIn: { tarVEXId } }, asset => Object.assign(asset, { draft: 0 }));
  }

  /** The server has taken what was made here. A download may have brought the same record already. */
  async setServerId(id: string, tarVEXId: number): Promise<void> {
    this.justMade.add(tarVEXId);
    await this.changeStored({ filters: { id } }, asset => Object.assign(asset, { tarVEXId }));
    const ids = await this.getIds({ filters: { tarVEXId } });
    if (ids.includes(id)) await this.delete({ findIn: { id: ids.filter(other => other !== id) } });
  }

  /**
   * Takes over all that the server has in one place. What was a draft when the list was asked for stays as it is here:
   * the list may be older than what was sent meanwhile.
   */
  protected async replaceIn(
    place: Record<string, Value>,
    records: ServerRecord[],
    idKey: string,
    model: ModelClass<T>,
    earlierDraftIds: number[],
  ): Promise<void> {
    const listed = records.map(record => record[idKey]);
    const staying = new Set([...listed, ...earlierDraftIds, ...this.justMade]);
    const stored = await this.getTarvexIds({ filters: place });
    await this.deleteAssets(stored.filter(id => id && !staying.has(id)));
    for (const id of listed) this.justMade.delete(id);
    const arriving = records.filter(record => !earlierDraftIds.includes(record[idKey]));
    await this.updateAPIData(arriving, true, model);
  }

  /** The ids of rows with their number in the order of `sortBy`. With whole records it would take many times longer. */
  protected numberRows({ sortBy = [], ...options }: QueryOptions<T>): Promise<Row[]> {
    // The store has a text for a missing date, which would sort after every date.
    const columns = this.DB_STRUCTURE.map(({ colName }) =>
      colName.endsWith('Date') ? `NULLIF(${colName}, 'null') AS ${colName}` : colName,
    );
    return this.dbService.select({
      ...(options as QueryOptions),
      sortBy: sortBy as string[],
      orderBy: undefined,
      addRowNumColumn: true,
      sqlStatement: `SELECT id, tarVEXId, ROW_NUMBER() OVER (ORDER BY ${[...sortBy, 'rowid']}) AS RowNum
        FROM (SELECT rowid, ${columns} FROM "${this.DB_KEY}")`,
    });
  }

  /** Records with their number in the order of `sortBy` and the name of their type. */
  protected async getNumbered(options: QueryOptions<T>): Promise<ServerRecord[]> {
    const numbers = new Map((await this.numberRows(options)).map(({ id, RowNum }) => [id, RowNum]));
    const records = await this.getRecordsBySqlQuery({ findIn: { id: [...numbers.keys()] } });
    const names = await this.assetTypeDBService.getNames(records.map(({ assetTypeID }) => assetTypeID));
    const numbered = records.map(record => ({
      ...record,
      assetTypeName: names.get(record['assetTypeID']) ?? '',
      RowNum: numbers.get(record['id']),
    }));
    return sortedBy(numbered, ['RowNum']);
  }
}

/** Finds a text in the custom fields, or the asset whose server id it is. */
export function inFields(text: string, idColumn: string): Condition {
  const number = Number(text) || null;
  const inValue = containing(['value'], text.trim());
  return {
    where: `${idColumn} = ? OR EXISTS (SELECT 1 FROM json_tree(fields) WHERE key = 'value' AND ${inValue.where})`,
    value: [number, ...inValue.value],
    test: ({ fields, [idColumn]: id }) =>
      (number && id === number) || fields.some((field: ServerRecord) => field['value'] != null && inValue.test(field)),
  };
}
