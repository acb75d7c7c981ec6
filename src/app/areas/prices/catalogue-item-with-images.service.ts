import { Injectable } from '@angular/core';
import { ItemImagesTable } from './item-images-table';

@Injectable({ providedIn: 'root' })
export class CatalogueItemWithImagesService extends ItemImagesTable {
  readonly DB_KEY = 'CatalogueItemsWithImages';
}
