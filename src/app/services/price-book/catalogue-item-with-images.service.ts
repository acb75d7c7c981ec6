/*
 * Describes the table of catalogue items with images and builds an ItemWithImages from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { ItemWithImages } from './item-with-images';

@Injectable({ providedIn: 'root' })
export class CatalogueItemWithImagesService extends TableService<ItemWithImages> {
  readonly DB_KEY = 'CatalogueItemsWithImages';
  /**
   * Unlike the table of CatalogueItemService, this one has no column for company, archived state
   * or parent group, so `tarVEXId` is the one to find a row by.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];
  /** The rows hold images. */
  override readonly BLOCK_SIZE = 20;

  createObject(record: ServerRecord): ItemWithImages {
    return new ItemWithImages(record);
  }
}
