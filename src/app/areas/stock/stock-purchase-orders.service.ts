import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService, FormattedError } from '../../base/server/api.service';
import { ConfigService } from '../../base/server/config.service';
import { GONE, Unanswered, isChangedSince } from '../../base/server/unanswered';
import { UserService } from '../../base/server/user.service';
import { OnlineList, toOnlineList } from './online-list';
import { PurchaseOrderSummary, StockPurchaseOrder, StorageDeviceRecord } from './purchase-order';

interface NewStockOrder {
  storageDeviceId: number;
  companyId: number;
  supplierID: number;
}

export interface NewJobOrder {
  jobNo: number;
  costCenterId: number;
  supplierID: number;
  notes: string;
  companyId: number;
  jobName: string;
}

interface StockOrderUpdate {
  companyId: number;
  orderNo: number;
  orderNotes: string;
  /** The storage device that the goods of a stock order go to. */
  storageDeviceId?: number;
}

interface Receipt {
  OrderNo: number;
  PackingSlipNo: string;
  PrivateNotes: string;
  CategoryID?: string;
}

const OLDER_RECEIPT = translatable('The goods were already received, with what you entered first.');

export const ORDER_GONE = translatable('This purchase order no longer exists.');

/** Purchase orders for stock and for jobs. They are read and written on the server at once, and never queued. */
@Injectable({ providedIn: 'root' })
export class StockPurchaseOrdersService {
  private readonly api = inject(APIService);
  private readonly configService = inject(ConfigService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** Whether the list of orders must be read again, because a page has changed one of them. */
  refreshPoList = false;
  /** The storage devices of the last download. Missing if that failed. */
  storageDevices?: StorageDeviceRecord[];

  private readonly newOrders = new Unanswered('orders');
  private readonly receipts = new Unanswered<Receipt>('receipts');

  /** Gives a page of 20 orders. Pages count from 1. */
  async downloadStockPurchaseOrders(pageNo: number, companyId: number): Promise<OnlineList<PurchaseOrderSummary>> {
    if (!(await this.networkService.ensureOnline())) return { success: false };
    const route = await this.getRoute(companyId, `stockPurchaseOrders/?loadPage=${pageNo}&`);
    return toOnlineList(this.api.get<PurchaseOrderSummary[] | null>(route, { throwFullError: true }));
  }

  async downloadStorageDevices(companyId: number): Promise<StorageDeviceRecord[]> {
    if (!(await this.networkService.ensureOnline())) return [];
    const route = await this.getRoute(companyId, 'storageDevices/?');
    this.storageDevices = await this.api.get<StorageDeviceRecord[]>(route).catch(error => {
      this.logService.err(`downloadStorageDevices() ${route}`, error);
      return undefined;
    });
    return this.storageDevices ?? [];
  }

  /** The storage devices that goods of the company can go to. Gives nothing if they can't be read. */
  async getStorageDevices(companyId: number): Promise<StorageDeviceRecord[] | undefined> {
    if (!this.storageDevices) await this.downloadStorageDevices(companyId);
    const isShared = await this.configService.isSharedInventory();
    return this.storageDevices?.filter(({ CompanyID }) => isShared || CompanyID === companyId);
  }

  /** Reads an order. Gives nothing if the office has removed it. */
  async downloadStockPOInfo(orderNo: number, companyId: number): Promise<StockPurchaseOrder | undefined> {
    const route = await this.getRoute(companyId, `stockPurchaseOrders/${orderNo}?`);
    try {
      return await this.api.get<StockPurchaseOrder>(route, { throwFullError: true });
    } catch (error) {
      this.logService.err(`downloadStockPOInfo() ${route}`, error);
      if ((error as FormattedError).status === 404) return undefined;
      throw error;
    }
  }

  async updateStockPO({ companyId, orderNo, orderNotes, storageDeviceId }: StockOrderUpdate): Promise<true> {
    const route = await this.getRoute(companyId, `stockPurchaseOrders/${orderNo}?`);
    try {
      await this.api.patch(route, { storageDeviceID: storageDeviceId, privateNotes: orderNotes, orderNo });
      return true;
    } catch (error) {
      this.logService.err(`updateStockPO() ${route}`, error);
      throw error;
    }
  }

  /** Makes an order, or tells the technician why that failed. */
  async createStockPO(request: NewStockOrder | NewJobOrder): Promise<StockPurchaseOrder | undefined> {
    const { companyId } = request;
    const route = await this.getRoute(companyId, 'stockPurchaseOrders/?');
    const post = async (apiMessageId: string, earlier: object[]) => {
      const answer = await this.api.post<{ success: boolean; stockPo?: StockPurchaseOrder }>(route, request, {
        apiMessageId,
      });
      if (!earlier.length || !answer.stockPo) return answer;
      const stockPo = await this.downloadStockPOInfo(answer.stockPo.orderNo, companyId);
      if (!stockPo || stockPo.isReceived || stockPo.orderItems?.length) throw GONE;
      return { ...answer, stockPo };
    };
    try {
      const { success, stockPo } = await this.newOrders.send(request, post);
      if (!success) return this.tellNotCreated();
      const isJob = (await this.userService.getCurrentModuleName()) === 'SE';
      const text = this.translate.instant(isJob ? 'Job purchase order created.' : 'Stock purchase order created.');
      void this.toastService.presentToast(text);
      return stockPo;
    } catch (error) {
      this.logService.err(`createStockPO() ${route}`, error);
      return this.errors.isExpiredSession(error) ? undefined : this.tellNotCreated(this.errors.getReason(error));
    }
  }

  private tellNotCreated(reason = ''): undefined {
    const text = this.translate.instant('Unable to create stock purchase order.');
    void this.toastService.presentToast(`${text} ${reason}`.trim(), ToastOptions.untilClosed());
  }

  /** Books the goods of an order as received. Gives a text for the technician, if there is something to say. */
  async receiveGoods(receipt: Receipt, companyId: number, isOfJob: boolean): Promise<string | undefined> {
    const route = `companies/${companyId}/receiptPurchaseOrder/?module=${isOfJob ? 'SE' : 'ST'}`;
    const send = async (apiMessageId: string, earlier: Receipt[]) => {
      if (earlier.length && (await this.downloadStockPOInfo(receipt.OrderNo, companyId))?.isReceived)
        return isChangedSince(earlier, receipt) ? OLDER_RECEIPT : undefined;
      return (await this.api.post<{ message?: string } | null>(route, receipt, { apiMessageId }))?.message;
    };
    return this.receipts.send(receipt, send, `${companyId} ${receipt.OrderNo}`);
  }

  private async getRoute(companyId: number, path: string): Promise<string> {
    return `companies/${companyId}/${path}module=${await this.userService.getCurrentModuleName()}`;
  }
}
