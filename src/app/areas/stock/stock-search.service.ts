import { Injectable, inject } from '@angular/core';
import Fuse from 'fuse.js';
import { StockItem } from './stock-item';
import { StockItemsService } from './stock-items.service';

/** Of ten characters three may be wrong, wherever they stand. */
const MATCHING = {
  threshold: 0.3,
  ignoreLocation: true,
  // Short names are no better matches than long ones.
  ignoreFieldNorm: true,
  keys: ['text'],
};

const KEYS = ['tarVEXId', 'storageDeviceId', 'companyId'] as const;

/** Which stock is searched: the company and the storage device, by their columns. */
type Place = Record<string, string | number>;

/** The text of an item that the search compares, and the keys of its row. */
type Text = Pick<StockItem, (typeof KEYS)[number]> & { text: string };

/**
 * Finds stock items in spite of typing errors. For that, the search compares the text of every item. The texts stay in
 * memory until the stock changes.
 */
@Injectable({ providedIn: 'root' })
export class StockSearchService {
  private readonly table = inject(StockItemsService);

  private searched?: { place: string; index: Promise<Fuse<Text>> };

  /** The texts that match the term, the best match first. */
  async find(term: string, place: Place): Promise<Text[]> {
    const key = JSON.stringify(place);
    if (!this.table.isDataLoaded || this.searched?.place !== key) {
      this.table.isDataLoaded = true;
      this.searched = { place: key, index: this.makeIndex(place) };
    }
    try {
      return (await this.searched.index).search(term).map(({ item }) => item);
    } catch (error) {
      this.searched = undefined;
      throw error;
    }
  }

  async read(texts: Text[], filters: Place): Promise<StockItem[]> {
    const findIn = { tarVEXId: texts.map(({ tarVEXId }) => tarVEXId) };
    const items = await this.table.get({ filters, findIn });
    return texts.flatMap(text => items.find(item => KEYS.every(key => item[key] === text[key])) ?? []);
  }

  private async makeIndex(filters: Place): Promise<Fuse<Text>> {
    const rows = await this.table.getColumns([...KEYS, 'name', 'partNo', 'searchTerm'], { filters });
    const texts = rows.map(({ name, partNo, searchTerm, ...keys }) => ({
      ...(keys as Text),
      text: [name, partNo, searchTerm].join(' '),
    }));
    return new Fuse(texts, MATCHING);
  }
}
