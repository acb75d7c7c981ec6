import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { ItemAttachments } from './item-attachments';
import { ItemWithImages } from './item-with-images';

export interface Pictured {
  tarVEXId: number;
  attachments: ItemAttachments;
}

/** The images of the catalogue items or of the pre-builds. They are large, and read one at a time. */
export abstract class ItemImagesTable extends TableService<ItemWithImages> {
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];
  override readonly BLOCK_SIZE = 20;

  createObject(record: ServerRecord): ItemWithImages {
    return new ItemWithImages(record);
  }

  /** Puts the stored images into an item that came without any. */
  async setImage(item: Pictured): Promise<void> {
    if (item.attachments.default.base64Content) return;
    try {
      item.attachments = (await this.getBytarVEXId(item.tarVEXId))?.attachments ?? item.attachments;
    } catch (error) {
      this.logService.err(`setImage() ${this.DB_KEY} ${item.tarVEXId}`, error);
    }
  }
}
