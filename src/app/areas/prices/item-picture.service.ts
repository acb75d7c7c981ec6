import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ImagesService } from '../../base/basics/images.service';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItemWithImagesService } from './catalogue-item-with-images.service';
import { ItemWithImages } from './item-with-images';

/** The height of the title bar and its shadow, in pixels. */
const HEADER_HEIGHT = 80;

/** Finds the picture of a catalogue item. Gives its address for an `<img>`, or an empty text if there is none. */
@Injectable({ providedIn: 'root' })
export class ItemPictureService {
  private readonly api = inject(APIService);
  private readonly images = inject(CatalogueItemWithImagesService);
  private readonly imagesService = inject(ImagesService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** The picture that this device holds. */
  async checkImageInTable(itemId: number): Promise<string> {
    return this.toAddress(await this.images.getBytarVEXId(itemId));
  }

  /** Downloads the picture, which this device then keeps. */
  async downloadImage(itemId: number, companyId: number): Promise<string> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) {
      const text = this.translate.instant('Please establish an internet connection to download image.');
      await this.toastService.presentToast(text, ToastOptions.untilClosed());
      return '';
    }
    const module = await this.userService.getCurrentModuleName();
    const route = `companies/${companyId}/catalogs/${itemId}?loadAttachments=true&module=${module}`;
    let item: ItemWithImages | undefined;
    try {
      const { Attachments } = await this.api.get<ServerRecord>(route);
      item = fromServer(ItemWithImages, { Id: itemId, Attachments });
      await this.images.updateOrInsertBulkWithTarvexId([item]);
    } catch (error) {
      this.logService.err(`downloadImage() ${route}`, error);
    }
    return this.toAddress(item);
  }

  /** Lets a tall picture fit the screen. */
  checkImageHeight({ naturalWidth, height, style }: HTMLImageElement): void {
    const available = window.innerHeight - HEADER_HEIGHT;
    if (naturalWidth > 0 && height > available) Object.assign(style, { width: 'auto', maxHeight: `${available}px` });
  }

  private toAddress(item?: ItemWithImages): string {
    const { base64Content, fileType } = item?.attachments.default ?? {};
    return this.imagesService.getImageURL(base64Content, fileType);
  }
}
