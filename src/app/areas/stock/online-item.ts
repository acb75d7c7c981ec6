import { CatalogueItem } from '../prices/catalogue-item';
import { PrebuildItem } from '../prices/prebuild-item';
import { StockItem } from './stock-item';

/** What is chosen of an item that the server lists. */
export interface ItemChoice {
  /** None or 0 where it isn't wanted. */
  qty?: number | null;
  isAddonsApplied?: boolean;
  /** The server id of the line that stands for it. */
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
