import { containing } from '../../base/store/containing';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { Condition, QueryOptions, Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import type { AssetTypeDBService } from './asset-type-db.service';

/**
 * The base of both tables of assets: those at the sites and those on cost centres. A site may have thousands of assets.
 */
export abstract class AssetTableService<T extends object> extends TableService<T> {
  protected abstract readonly assetTypeDBService: AssetTypeDBService;

  override getIsDraft(): boolean {
    return true;
  }

  /**
   * The server ids of the drafts. They stay although the server's list may lack them, for example if it only covers a
   * week.
   */
  override getApiTarvexIds(): Promise<number[]> {
    return this.getTarvexIds({ filters: { draft: 1 } });
  }

  /** Marks assets as no longer drafts: the server has them as they are here. */
  async changeDraftStatusFalse({ assets = [] }: { assets?: ServerRecord[] }): Promise<void> {
    const tarVEXId = assets.flatMap(asset => asset['tarVEXId'] || []);
    const id = assets.flatMap(asset => (asset['tarVEXId'] ? [] : asset['id'] || []));
    for (const [column, ids] of Object.entries({ tarVEXId, id }))
      await this.changeStored({ findIn: { [column]: ids } }, asset => Object.assign(asset, { draft: 0 }));
  }

  /** The ids of rows with their number in the order of `sortBy`. With whole records it would take many times longer. */
  protected numberRows({ sortBy = [], ...options }: QueryOptions<T>): Promise<Row[]> {
    // A missing date is stored as the text "null", which would sort after every date.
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

/** Finds assets that have the text in a custom field, or have it as their server id. */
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
