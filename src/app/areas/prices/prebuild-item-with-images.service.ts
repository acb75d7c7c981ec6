import { Injectable } from '@angular/core';
import { ItemImagesTable } from './item-images-table';

@Injectable({ providedIn: 'root' })
export class PrebuildItemWithImagesService extends ItemImagesTable {
  readonly DB_KEY = 'PrebuildItemsWithImages';
}
