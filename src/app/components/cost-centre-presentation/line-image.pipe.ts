/*
 * Gives a template the address of a line's picture, as a promise that still has to be unwrapped.
 * The item is read by the id kept on the line, from the catalogue or the prebuild table, and its
 * default attachment becomes the address. Lines outside the price book and failed reads give an
 * empty string.
 */
import { Pipe, PipeTransform, inject } from '@angular/core';
import { CatalogueItemService } from '../../areas/prices/catalogue-item.service';
import { PrebuildItemService } from '../../areas/prices/prebuild-item.service';
import { CostCenterCatalogItem } from '../../areas/sales/cost-center-catalog-item';
import { CostCenterItem } from '../../areas/sales/cost-center-item';
import { stockItemOf } from '../../areas/sales/price-book-lines';
import { ImagesService } from '../../base/basics/images.service';
import { LogService } from '../../base/basics/log.service';
import { isFromPriceBook } from './presentation-pricing';

/** The picture of a line's item, as an address. Empty if there is none. */
@Pipe({ name: 'lineImage' })
export class LineImagePipe implements PipeTransform {
  private readonly catalogueItemService = inject(CatalogueItemService);
  private readonly imagesService = inject(ImagesService);
  private readonly logService = inject(LogService);
  private readonly prebuildItemService = inject(PrebuildItemService);

  async transform(line: CostCenterItem): Promise<string> {
    if (!isFromPriceBook(line)) return '';
    const isCatalogue = line instanceof CostCenterCatalogItem;
    const table = isCatalogue ? this.catalogueItemService : this.prebuildItemService;
    const kept = stockItemOf(line);
    try {
      const item = await table.getBytarVEXId(kept.tarVEXId);
      // Nothing is taken from the result of `setImage`, as the next line reads the attachment from
      // the same item. The cast fits the parameter of either service.
      if (item) await table.setImage(item as never);
      // If the table has no such item, the copy kept on the line supplies the attachment.
      const { base64Content, fileType } = (item ?? kept).attachments.default;
      return this.imagesService.getImageURL(base64Content, fileType);
    } catch (error) {
      const name = isCatalogue ? 'catalogueItemService' : 'prebuildItemService';
      this.logService.err(`loadItemImage()  ${name}.getBytarVEXId ${kept.tarVEXId}`, error);
      return '';
    }
  }
}
