import { ServerRecord } from '../store/server-record';
import { sortedBy } from '../store/sorted-by';
import { TableService } from '../store/table.service';
import { Condition, ModelClass, QueryOptions, Row, Value } from '../store/table-types';
import type { AssetTypeDBService } from './asset-type-db.service';

/** What the tables of the sites' and of the cost centres' assets have in common. A site may have thousands. */
export abstract class AssetTableService<T extends object> extends TableService<T> {
  protected abstract readonly assetTypeDBService: AssetTypeDBService;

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

  /** Sets fields of all records that match. */
  async change(changes: ServerRecord, options: QueryOptions<T>): Promise<void> {
    await this.inTurn(async () => {
      const records = await this.getRecordsBySqlQuery(options);
      const rows = this.toRows(records.map(record => ({ ...record, ...changes })));
      if (rows.length) await this.dbService.write({ rewrites: [{ rows, keys: ['id'] }] });
    });
  }

  /** The server has taken what was made here. A download may have brought the same record already. */
  async setServerId(id: string, tarVEXId: number, changes: ServerRecord): Promise<void> {
    await this.change({ ...changes, tarVEXId }, { filters: { id } });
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
    [idKey, model]: [idKey: string, model: ModelClass<T>],
    earlierDraftIds: number[],
  ): Promise<void> {
    const staying = new Set([...records.map(record => record[idKey]), ...earlierDraftIds]);
    const stored = await this.getTarvexIds({ filters: place });
    await this.deleteAssets(stored.filter(id => id && !staying.has(id)));
    const arriving = records.filter(record => !earlierDraftIds.includes(record[idKey]));
    await this.updateAPIData(arriving, true, model);
  }

  /** The ids of rows with their number in the order of `sortBy`. With whole records it would take many times longer. */
  protected number({ sortBy = [], ...options }: QueryOptions<T>): Promise<Row[]> {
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
    const numbers = new Map((await this.number(options)).map(({ id, RowNum }) => [id, RowNum]));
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

/** Where a custom field contains the text, in any letter case, or the text is the id in a column. */
export function containing(text: string, idColumn: string): Condition {
  const term = text.trim();
  // Unlike LIKE it knows both forms of every letter.
  const pattern = Array.from(term, letter =>
    letter === '^' ? letter : `[${letter.toLowerCase()}${letter.toUpperCase()}]`,
  );
  const isFound = (value: unknown) => String(value).toLowerCase().includes(term.toLowerCase());
  return {
    where: `CAST(${idColumn} AS TEXT) = ?
      OR EXISTS (SELECT 1 FROM json_each(fields) WHERE json_extract(value, '$.value') GLOB ?)`,
    value: [term, `*${pattern.join('')}*`],
    test: ({ fields, [idColumn]: id }) =>
      String(id) === term || fields.some(({ value }: ServerRecord) => value != null && isFound(value)),
  };
}
