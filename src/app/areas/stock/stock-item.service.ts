import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { UNSTABLE, isUnstable } from '../../base/basics/load-status';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService, FormattedError } from '../../base/server/api.service';
import { Unanswered } from '../../base/server/unanswered';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItem } from '../prices/catalogue-item';
import { NumbersService } from '../prices/numbers.service';
import { PrebuildItem } from '../prices/prebuild-item';
import { ITEM_TYPE_CATALOGUE, ITEM_TYPE_PATHS, ITEM_TYPE_PREBUILD, ITEM_TYPE_SERVICE_FEE } from '../projects/item-type';
import { ItemLine, OnlineItem, lineIdAfter } from './online-item';

/** Where lines are written. */
export interface CostCentrePlace {
  companyId: number;
  projectId: number;
  sectionId: number;
  costCenterId: number;
  isQuote: boolean;
}

/** A purchase order, and where its items go that say nothing of their own. */
export interface OrderPlace {
  companyId: number;
  orderId: number;
  storageId: number;
  sectionDepartmentId: number;
}

/** Whose items are listed. */
export interface OnlineList {
  type: number;
  companyId: number;
  projectId?: number;
  isQuote?: boolean;
}

/**
 * False where it did not arrive, as the technician has been told. "repeated" after a try without an answer: the server may
 * have done what that one asked for, so look what is still missing.
 */
export type Added = boolean | 'repeated';

/** "failed" where the server has answered, false offline, where the technician is told so. */
type OnlineAnswer = ServerRecord[] | typeof UNSTABLE | 'failed' | false;

const NOT_BILLED = translatable('is used on the job but will not be billed');
const UPDATING = translatable('Updating Data ...');

const isPrebuild = (type: number) => type === ITEM_TYPE_PREBUILD || type === ITEM_TYPE_SERVICE_FEE;

/** The items that are chosen from the server's lists, and their way into a cost centre or purchase order at once. */
@Injectable({ providedIn: 'root' })
export class StockItemService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly numbersService = inject(NumbersService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** Every item that was listed, once, with what is chosen of it. */
  stockItems: OnlineItem[] = [];
  /** The list serves a purchase order of this supplier. */
  isFromPO = false;
  supplierId = 0;
  isInvoicing = false;
  /** By cost centre and item that was billed from stock: the lines that stood there before. */
  readonly linesBefore = new Map<string, ItemLine[]>();

  private lines: ItemLine[] = [];
  /** Sent since the lines were read: any of it may have arrived, also what was changed back by now. */
  private readonly sent = new Set<OnlineItem>();
  private readonly additions = new Unanswered('lines');

  get existingItems(): ItemLine[] {
    return this.lines;
  }

  /** What the cost centre holds now. It shows in the list, but for what was changed there meanwhile. */
  set existingItems(lines: ItemLine[]) {
    const unchanged = this.stockItems.filter(item => !this.isChanged(item) && !this.sent.has(item));
    this.sent.clear();
    for (const item of this.stockItems) {
      const ofItem = lines.filter(line => idOf(line) === idOf(item));
      item.dbID = lineIdAfter(item.dbID, this.lines, ofItem);
    }
    this.lines = lines;
    for (const item of unchanged) this.takeLine(item);
  }

  resetData(): void {
    this.sent.clear();
    Object.assign(this, { stockItems: [], lines: [], supplierId: 0, isFromPO: false });
  }

  setModulenameAndProjectType(isQuote: boolean, isInvoicing: boolean) {
    return { projectType: isQuote ? 'quotes' : 'jobs', moduleName: isInvoicing ? 'IV' : 'QS' };
  }

  getModuleName(): string {
    if (this.isInvoicing) return 'IV';
    const { isFromPO, isComingFromJob } = this.navParamsService.navParams;
    if (!isFromPO) return 'QS';
    return isComingFromJob ? 'SE' : 'ST';
  }

  /** A page of 60 of a group or storage device, or of what a search finds there; all service fees at once. */
  downloadItems(list: OnlineList, parentId = 0, loadPage = 1, search = ''): Promise<OnlineAnswer> {
    const { type, projectId: projectID = 0, isQuote: quotes = false } = list;
    const groupId = parentId || '';
    const { moduleName: module } = this.setModulenameAndProjectType(quotes, this.isInvoicing);
    if (type === ITEM_TYPE_SERVICE_FEE) return this.read(list, 'serviceFees', { module });
    if (type === ITEM_TYPE_PREBUILD)
      return this.read(list, 'prebuilds', {
        ...{ groupId, loadPage, onlinePrebuilds: true, projectId: projectID, quotes, search, module },
      });
    if (type === ITEM_TYPE_CATALOGUE)
      return this.read(list, 'catalogs', {
        ...{ groupId, quotes, loadPage, search, onlineCatalog: true, module: this.getModuleName() },
        ...(this.isFromPO ? { supplierID: this.supplierId } : { projectID }),
      });
    return this.read(list, 'stock', { storageDeviceID: groupId, projectID, loadPage, search, module });
  }

  /** Those of a level. The stock is grouped by the storage devices. */
  downloadGroups(list: OnlineList, groupLevel: number, parentId = 0): Promise<OnlineAnswer> {
    const { type, isQuote = false } = list;
    const { moduleName: module } = this.setModulenameAndProjectType(isQuote, this.isInvoicing);
    const groupId = parentId || '';
    if (type === ITEM_TYPE_CATALOGUE)
      return this.read(list, 'searchCatalogGroups', { groupLevel, module, ...(groupId && { groupId }) });
    if (type === ITEM_TYPE_PREBUILD)
      return this.read(list, 'prebuildsGroups', { onlinePrebuildsGroups: true, groupLevel, groupId, module });
    return this.read(list, 'storageDevices', { module });
  }

  /** All rows of an item share what is chosen of it, whichever group, search or storage device they belong to. */
  hold(rows: OnlineItem[]): OnlineItem[] {
    for (const row of rows) {
      const held = this.stockItems.find(({ tarVEXId }) => tarVEXId === row.tarVEXId);
      if (held) shareChoice(row, held);
      else {
        this.takeLine(row);
        this.stockItems.push(row);
      }
    }
    return rows;
  }

  /** One item with all that belongs to it. Null where that can't be had, false offline. */
  async loadItemDetail(
    type: number,
    companyId: number,
    { tarVEXId, id }: ItemLine,
    loadAttachments: boolean,
  ): Promise<ServerRecord | null | false> {
    if (!(await this.networkService.ensureOnline())) return false;
    await this.showLoading(translatable('Loading Data ...'));
    const query = queryOf({ module: this.getModuleName(), loadAttachments });
    try {
      return await this.api.get(`companies/${companyId}/${ITEM_TYPE_PATHS[type]}/${tarVEXId || id || 0}?${query}`);
    } catch (error) {
      this.tell(error);
      return null;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  convertDataToItemObj(type: number, record: ServerRecord): CatalogueItem | PrebuildItem {
    return isPrebuild(type) ? fromServer(PrebuildItem, record) : fromServer(CatalogueItem, record);
  }

  getPriceLabel(): string {
    return this.numbersService.isUSBuild ? ' / hr Ex Tax' : ' / hr Inc Tax';
  }

  showLoading(text: string): Promise<void> {
    return this.loadingService.present({ content: this.translate.instant(text) });
  }

  /**
   * What the cost centre lacks, and what differs there from its line. An item on two lines stands for the first of them,
   * or for the one whose `dbID` it has; the other stays as it is.
   */
  separateItems(chosen: OnlineItem[] = this.stockItems) {
    const changed = this.stockItems.filter(item => this.lineOf(item) && this.isChanged(item));
    for (const item of changed) item.dbID = this.lineOf(item)!.dbID;
    const newlyAddedItems = chosen.filter(item => item.qty && !this.lineOf(item));
    for (const item of [...changed, ...newlyAddedItems]) this.sent.add(item);
    return {
      editedItems: changed.filter(({ qty }) => qty),
      newlyAddedItems,
      deletedItems: changed.filter(({ qty }) => !qty),
    };
  }

  submitNewItems(type: number, place: CostCentrePlace, items: OnlineItem[]): Promise<Added> {
    const key = isPrebuild(type) ? 'PrebuildItem' : 'StockItem';
    const body = items.map(item => ({ [key]: idOf(item), ...changesOf(item) }));
    return this.addStock(this.routeTo(type, place, 'multiple/'), body);
  }

  submitEditedItems(type: number, place: CostCentrePlace, items: OnlineItem[]): Promise<boolean> {
    const body = items.map(item => ({ Id: item.dbID, ...changesOf(item) }));
    return this.updateStock(this.routeTo(type, place, 'multiple/'), body);
  }

  /** All are tried. False where one of them is still there. */
  async submitDeletedItems(type: number, place: CostCentrePlace, items: OnlineItem[]): Promise<boolean> {
    if (!(await this.networkService.ensureOnline())) return false;
    await this.showLoading(UPDATING);
    try {
      let areGone = true;
      for (const { dbID, name } of items) {
        const answer = await this.delete(this.routeTo(type, place, `${dbID}`));
        if (!answer) areGone = false;
        else if (answer['message'] === NOT_BILLED)
          void this.toastService.presentToast(
            `${name} ${this.translate.instant(NOT_BILLED)}`,
            ToastOptions.untilClosed(),
          );
      }
      return areGone;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** The order holds so many more of them. */
  submitNewPOItems(order: OrderPlace, items: ServerRecord[]): Promise<Added> {
    return this.addStock(this.routeToOrder(order), orderItems(order, items));
  }

  submitEditedPOItems(order: OrderPlace, items: ServerRecord[]): Promise<boolean> {
    return this.updateStock(this.routeToOrder(order), orderItems(order, items));
  }

  async deletePOItem(order: ServerRecord, item: ServerRecord): Promise<boolean> {
    if (!(await this.networkService.ensureOnline())) return false;
    const { storageId, sectionDepartmentId, tarVEXId } = item;
    const query = queryOf({ storageId, sectionDepartmentId, module: this.getModuleName() });
    const path = `companies/${order['companyId']}/stockPurchaseOrders/${order['orderNo']}/items/${tarVEXId}`;
    return !!(await this.delete(`${path}?${query}`));
  }

  /** As long as nothing was answered, all that is added there has the key of the first try. */
  addStock(route: string, body: object): Promise<Added> {
    return this.write(() =>
      this.additions.send(
        body,
        async (apiMessageId, earlier) => {
          await this.api.post(route, body, { apiMessageId });
          return earlier.length ? 'repeated' : true;
        },
        route,
      ),
    );
  }

  /** False where it did not arrive, as the technician has been told. */
  updateStock(route: string, body: object): Promise<boolean> {
    return this.write(async () => {
      await this.api.patch(route, body);
      return true;
    });
  }

  /** Nothing where it failed, as the technician has been told. The server may also say something about a success. */
  async delete(route: string): Promise<ServerRecord | undefined> {
    try {
      return (await this.api.delete<ServerRecord | null>(route)) ?? {};
    } catch (error) {
      this.tell(error);
      return undefined;
    }
  }

  private async write<Answer>(send: () => Promise<Answer>): Promise<Answer | false> {
    if (!(await this.networkService.ensureOnline())) return false;
    await this.showLoading(UPDATING);
    try {
      return await send();
    } catch (error) {
      this.tell(error);
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async read({ companyId }: OnlineList, path: string, query: Query): Promise<OnlineAnswer> {
    if (!(await this.networkService.ensureOnline())) return false;
    const route = `companies/${companyId}/${path}/?${queryOf(query)}`;
    try {
      return (await this.api.get<ServerRecord[] | null>(route, { throwFullError: true })) ?? [];
    } catch (error) {
      return isUnstable(error as FormattedError) ? UNSTABLE : 'failed';
    }
  }

  private tell(error: unknown): void {
    this.logService.err('The server was asked in vain.', error);
    this.errors.tell(error);
  }

  private routeTo(type: number, place: CostCentrePlace, line: string): string {
    const { companyId, projectId, sectionId, costCenterId, isQuote } = place;
    const { projectType, moduleName } = this.setModulenameAndProjectType(isQuote, this.isInvoicing);
    const costCentre = `${projectType}/${projectId}/sections/${sectionId}/costCenters/${costCenterId}`;
    return `companies/${companyId}/${costCentre}/${ITEM_TYPE_PATHS[type]}/${line}?module=${moduleName}`;
  }

  private routeToOrder({ companyId, orderId }: OrderPlace): string {
    return `companies/${companyId}/stockPurchaseOrders/${orderId}/items/multiple/?module=${this.getModuleName()}`;
  }

  private lineOf(item: OnlineItem): ItemLine | undefined {
    return this.lines.find(line => (item.dbID ? line.dbID === item.dbID : idOf(line) === idOf(item)));
  }

  private isChanged(item: OnlineItem): boolean {
    const line = this.lineOf(item);
    return Number(item.qty ?? 0) !== qtyOf(line) || !!item.isAddonsApplied !== !!line?.isAddonsApplied;
  }

  private takeLine(item: OnlineItem): void {
    const line = this.lineOf(item);
    item.qty = qtyOf(line) || undefined;
    item.isAddonsApplied = !!line?.isAddonsApplied;
    item.dbID = line?.dbID ?? item.dbID;
  }
}

type Query = Record<string, string | number | boolean | null | undefined>;

const queryOf = (query: Query): string =>
  Object.entries(query)
    .map(([name, value]) => `${name}=${encodeURIComponent(value ?? '')}`)
    .join('&');

export const idOf = ({ tarVEXId, id }: { tarVEXId?: number | null; id?: number | string }) => tarVEXId || id;

const qtyOf = (line?: ItemLine): number => Number(line?.qty ?? line?.quantity ?? 0);

const changesOf = ({ qty, isAddonsApplied }: OnlineItem) => ({
  Total: { Qty: qty },
  IsAddOnApplied: !!isAddonsApplied,
});

const orderItems = ({ storageId, sectionDepartmentId }: OrderPlace, items: ServerRecord[]) =>
  items.map(item => ({
    tarVEXId: item['tarVEXId'],
    qty: item['qty'],
    storageId: item['storageId'] || storageId,
    sectionDepartmentId: item['sectionDepartmentId'] || sectionDepartmentId,
  }));

function shareChoice(row: OnlineItem, held: OnlineItem): void {
  const shared = (field: 'qty' | 'isAddonsApplied' | 'dbID') => ({
    configurable: true,
    enumerable: true,
    get: () => held[field],
    set: (value: never) => (held[field] = value),
  });
  Object.defineProperties(row, {
    qty: shared('qty'),
    isAddonsApplied: shared('isAddonsApplied'),
    dbID: shared('dbID'),
  });
}
