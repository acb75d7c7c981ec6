import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { UNSTABLE, isUnstable } from '../../base/basics/load-status';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService, FormattedError } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItem } from './catalogue-item';
import { CatalogueItemWithImagesService } from './catalogue-item-with-images.service';

type Query = Record<string, string | number | boolean>;

/**
 * The rows of a list. False without a network, after telling the technician. After a failure `UNSTABLE` if the
 * connection broke off, otherwise null.
 */
type OnlineRows = ServerRecord[] | typeof UNSTABLE | null | false;

/** The server's catalogue, read piece by piece while technicians browse it. */
@Injectable({ providedIn: 'root' })
export class CatalogItemApiService {
  private readonly api = inject(APIService);
  private readonly images = inject(CatalogueItemWithImagesService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** The groups of one level. Below the top, only those within the given group. */
  downloadGroups(groupLevel: number, companyId: number, groupId?: number): Promise<OnlineRows> {
    return this.getRows(companyId, 'searchCatalogGroups', { groupLevel, ...(groupId && { groupId }) });
  }

  /** One page of the items in a group, or of what a search finds there. At the top, `groupId` is ''. */
  downloadItems(
    groupId: number | '',
    loadPage: number,
    companyId: number,
    search: string,
    onlineCatalog = false,
  ): Promise<OnlineRows> {
    const query = { groupId, loadPage, search, ...(onlineCatalog && { onlineCatalog }) };
    return this.getRows(companyId, onlineCatalog ? 'catalogs' : 'searchCatalogs', query);
  }

  async downloadCatalogItem(id: number, companyId: number, loadAttachments = false): Promise<CatalogueItem | null> {
    if (!(await this.networkService.ensureOnline())) return null;
    const record = await this.getOrTell<ServerRecord>(
      companyId,
      `catalogs/${id}`,
      loadAttachments ? { loadAttachments } : {},
    );
    return record && fromServer(CatalogueItem, record);
  }

  /**
   * Downloads the ticked catalogue items whose images are still missing, with the images. In `checkedIds`, a catalogue
   * item is "catalogue-" and its id.
   */
  async downloadItemAttachments(
    checkedIds: string[],
    listedItems: object[],
    companyId: number,
  ): Promise<CatalogueItem[] | null> {
    if (!(await this.userService.getDownloadImages()).downloadImages) return null;
    const pictured = listedItems
      .filter(item => item instanceof CatalogueItem)
      .filter(
        ({ tarVEXId, isImageAvailable, attachments }) =>
          checkedIds.includes(`catalogue-${tarVEXId}`) && isImageAvailable && !attachments.default.isAttachment,
      )
      .map(({ tarVEXId }) => tarVEXId);
    // Most images are on this device already. For those, nobody has to wait or be online.
    const ids = await this.images.getIdsNotExists(pictured);
    if (!ids.length || !(await this.networkService.ensureOnline())) return null;

    const content = this.translate.instant(ids.length === 1 ? 'Updating item...' : 'Updating items...');
    await this.loadingService.present({ content });
    try {
      if (ids.length > 1) return await this.downloadWithAttachments(ids, companyId);
      const item = await this.downloadCatalogItem(ids[0], companyId, true);
      return item && [item];
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async downloadWithAttachments(ids: number[], companyId: number): Promise<CatalogueItem[] | null> {
    const query = { downloadAttachmentIds: ids.join(), loadAttachments: true };
    const records = await this.getOrTell<ServerRecord[]>(companyId, 'catalogs/', query);
    return records && records.map(record => fromServer(CatalogueItem, record));
  }

  private async getRows(companyId: number, path: string, query: Query): Promise<OnlineRows> {
    if (!(await this.networkService.ensureOnline())) return false;
    const route = await this.getRoute(companyId, `${path}/`, query);
    try {
      return await this.api.get<ServerRecord[] | null>(route, { throwFullError: true });
    } catch (error) {
      return isUnstable(error as FormattedError) ? UNSTABLE : null;
    }
  }

  /** Gives null after any failure. The technician has then been asked to check the connection. */
  private async getOrTell<T>(companyId: number, path: string, query: Query): Promise<T | null> {
    const route = await this.getRoute(companyId, path, query);
    try {
      const answer = await this.api.get<T | null>(route);
      if (answer) return answer;
    } catch (error) {
      this.logService.err(`downloadCatalogItem() apiService.get URL: ${route}`, error);
    }
    await this.networkService.showOfflineToast();
    return null;
  }

  private async getRoute(companyId: number, path: string, query: Query): Promise<string> {
    const all = { ...query, module: await this.userService.getCurrentModuleName() };
    const parameters = Object.entries(all).map(([name, value]) => `${name}=${encodeURIComponent(value ?? '')}`);
    return `companies/${companyId}/${path}?${parameters.join('&')}`;
  }
}
