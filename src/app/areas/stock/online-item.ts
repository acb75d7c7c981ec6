import { CatalogueItem } from '../prices/catalogue-item';
import { PrebuildItem } from '../prices/prebuild-item';
import { StockItem } from './stock-item';

/** What is chosen of an item that the server lists. */
interface ItemChoice {
  /** How many are chosen. Missing or 0 if the item isn't wanted. */
  qty?: number | null;
  isAddonsApplied?: boolean;
  /** The server's id of the line that the cost centre has for the item. */
  dbID?: number;
}

export type OnlineItem = (CatalogueItem | PrebuildItem | StockItem) & ItemChoice;

/** An item that a cost centre holds, as the server sends it. */
export interface ItemLine {
  tarVEXId?: number;
  id?: number;
  qty?: number | string;
  quantity?: number | string;
  isAddonsApplied?: boolean | number;
  dbID?: number;
}

type Written = Pick<ItemLine, 'dbID'>;

/**
 * The id of an item's line after the lines of its cost centre were read again. If the line is gone, only one that was
 * made since takes its place.
 */
export function lineIdAfter(id: number | undefined, before: Written[], ofItem: Written[]): number | undefined {
  if (!id || ofItem.some(({ dbID }) => dbID === id)) return id;
  return ofItem.find(({ dbID }) => !before.some(line => line.dbID === dbID))?.dbID ?? id;
}
