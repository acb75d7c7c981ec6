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

/** The cost centre whose items are added, changed or deleted. */
export interface CostCentrePlace {
  companyId: number;
  projectId: number;
  sectionId: number;
  costCenterId: number;
  isQuote: boolean;
}

/** A purchase order, and the place that its items go to unless they name another. */
export interface OrderPlace {
  companyId: number;
  orderId: number;
  storageId: number;
  sectionDepartmentId: number;
}

/** Which items are listed: their type, and the company and project that they are for. */
export interface OnlineList {
  type: number;
  companyId: number;
  projectId?: number;
  isQuote?: boolean;
}

/**
 * Whether an addition has arrived. If not, the technician has been told. "repeated" means that the server may have done
 * what an earlier try asked for, so look what is still missing.
 */
export type Added = boolean | 'repeated';

/**
 * The rows of a list. False without a network, after telling the technician. After a failure `UNSTABLE` if the
 * connection broke off, otherwise "failed".
 */
type OnlineAnswer = ServerRecord[] | typeof UNSTABLE | 'failed' | false;

const NOT_BILLED = translatable('is used on the job but will not be billed');
const UPDATING = translatable('Updating Data ...');

const isPrebuild = (type: number) => type === ITEM_TYPE_PREBUILD || type === ITEM_TYPE_SERVICE_FEE;

/**
 * Holds what is chosen from the server's lists, and writes it to a cost centre or purchase order on the server at once.
 * The stock that is stored on this device is in `StockItemsService`.
 */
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

  /** The items that were listed so far, each only once, with what is chosen of them. */
  stockItems: OnlineItem[] = [];
  /** Whether the list is for a purchase order. `supplierId` is the supplier of that order. */
  isFromPO = false;
  supplierId = 0;
  isInvoicing = false;
  /**
   * What a cost centre listed before an item was billed from stock, by cost centre and item. The server lists the new
   * line as a catalogue item. Only its absence here shows that it came from stock.
   */
  readonly linesBefore = new Map<string, ItemLine[]>();

  private lines: ItemLine[] = [];
  /**
   * The items that were sent since the lines were read. Any of them may have arrived, even one that was changed back by
   * now.
   */
  private readonly sent = new Set<OnlineItem>();
  private readonly additions = new Unanswered('lines');

  get existingItems(): ItemLine[] {
    return this.lines;
  }

  /**
   * Takes the lines that the cost centre has now. The list shows them, except for items that were changed there in the
   * meantime.
   */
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

  /**
   * Gives a page of 60 items of a group or storage device, or of what a search finds there. Service fees come all at
   * once.
   */
  downloadItems(list: OnlineList, parentId = 0, loadPage = 1, search = ''): Promise<OnlineAnswer> {
    const { type, projectId: projectID = 0, isQuote: quotes = false } = list;
    const groupId = parentId || '';
    const { moduleName: module } = this.setModulenameAndProjectType(quotes, this.isInvoicing);
    if (type === ITEM_TYPE_SERVICE_FEE) return this.read(list, 'serviceFees', { module });
    if (type === ITEM_TYPE_PREBUILD)
      return this.read(list, 'prebuilds', {
        groupId,
        loadPage,
        onlinePrebuilds: true,
        projectId: projectID,
        quotes,
        search,
        module,
      });
    if (type === ITEM_TYPE_CATALOGUE)
      return this.read(list, 'catalogs', {
        groupId,
        quotes,
        loadPage,
        search,
        onlineCatalog: true,
        module: this.getModuleName(),
        ...(this.isFromPO ? { supplierID: this.supplierId } : { projectID }),
      });
    return this.read(list, 'stock', { storageDeviceID: groupId, projectID, loadPage, search, module });
  }

  /**
   * The groups that a list shows at one level of the catalogue or the pre-builds. For stock, the groups are the storage
   * devices.
   */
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

  /** Reads an item with all its details. Gives null if that fails, and false without a network. */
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
   * What to add, change and delete on the cost centre. Of two lines with the same item, only one changes: that of its
   * `dbID`, or else the first.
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

  /** Deletes each of the lines, even if another one fails. Gives false if one of them is still there. */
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

  /** Adds items to an order. Their `qty` is added to what the order has of them. */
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

  /** Adds lines. Until the server has answered, all additions to the same address count as tries of the first one. */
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

  /** Whether the change has arrived. If not, the technician is told. */
  updateStock(route: string, body: object): Promise<boolean> {
    return this.write(async () => {
      await this.api.patch(route, body);
      return true;
    });
  }

  /**
   * Gives the server's answer, which may hold a message for the technician. Without an answer, he has been told of the
   * failure.
   */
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
