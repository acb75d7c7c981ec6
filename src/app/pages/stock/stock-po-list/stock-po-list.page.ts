import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewWillEnter } from '@ionic/angular';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { PurchaseOrderSummary } from '../../../areas/stock/purchase-order';
import { PurchaseOrderService } from '../../../areas/stock/purchase-order.service';
import { ORDER_GONE, StockPurchaseOrdersService } from '../../../areas/stock/stock-purchase-orders.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserAPIService } from '../../../base/server/user-api.service';
import { UserService } from '../../../base/server/user.service';
import { sortedBy } from '../../../base/store/sorted-by';
import { LoadFailureComponent } from '../../../components/load-failure/load-failure.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { UserWarningsComponent } from '../../../components/user-warnings/user-warnings.component';

/** How many orders the server sends at a time. After a full page there may be more. */
const A_PAGE = 20;

interface Day {
  date: string;
  orders: PurchaseOrderSummary[];
}

/** The purchase orders for stock, with which the module Stock begins, or those of a job's cost centre. */
@Component({
  selector: 'page-stock-po-list',
  templateUrl: './stock-po-list.page.html',
  styleUrl: './stock-po-list.page.scss',
  imports: [
    IonBadge,
    IonButton,
    IonContent,
    IonFab,
    IonFabButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSpinner,
    LoadFailureComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
    UserWarningsComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockPoListPage implements OnInit, ViewWillEnter {
  private readonly configService = inject(ConfigService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly ordersService = inject(StockPurchaseOrdersService);
  private readonly purchaseOrderService = inject(PurchaseOrderService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  @ViewChild(UserWarningsComponent) private readonly warnings?: UserWarningsComponent;

  protected readonly isComingFromJob = this.navParamsService.get('isComingFromJob', false);
  protected readonly pageTitle = translatable(this.isComingFromJob ? 'Purchase orders' : 'Stock purchase orders');
  private readonly costCenterId = this.isComingFromJob ? this.navParamsService.get<number>('costCenterId') : 0;

  protected days: Day[] = [];
  protected isLoading = !this.isComingFromJob;
  protected showMore = false;
  /** Whether the latest request for a page of orders has failed. */
  protected tryAgain = false;
  protected showCompanyName = false;
  protected isPurchaseOrderDisplay = true;

  private stockPurchaseOrders: PurchaseOrderSummary[] = [];
  /** The last page that is listed. */
  private pageNo = 0;
  /** Stands for the latest request. The answers to earlier ones come too late, and are ignored. */
  private awaited?: object;

  constructor() {
    inject(ObservableService)
      .updatePOReceivedStatus.pipe(takeUntilDestroyed())
      .subscribe(received => {
        for (const order of this.stockPurchaseOrders) if (order.orderNo === received) order.isReceived = true;
      });
  }

  async ngOnInit(): Promise<void> {
    if (this.isComingFromJob) {
      this.showOrdersOfJob();
      void this.loadStorageDevices();
    } else void this.refreshList();
    const { serviceGeneral, stock } = await this.securityGroupService.getUserSecurityGroup();
    this.isPurchaseOrderDisplay = !!(this.isComingFromJob ? serviceGeneral.allowToggleJobPO : stock.createStockPO);
    this.showCompanyName = await this.configService.getIsMultipleComapniesAssigned();
  }

  ionViewWillEnter(): void {
    if (this.ordersService.refreshPoList) {
      this.ordersService.refreshPoList = false;
      if (this.isComingFromJob) {
        this.showOrdersOfJob();
        void this.readOrdersOfJob();
      } else void this.refreshList();
    }
    this.show(sortedBy(this.stockPurchaseOrders, [({ orderNo }) => -orderNo]));
  }

  protected async refreshList(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) {
      this.isLoading = false;
      this.tryAgain ||= !this.stockPurchaseOrders.length;
      return;
    }
    this.show([]);
    this.pageNo = 0;
    this.ordersService.refreshPoList = false;
    void this.loadStorageDevices();
    void this.updateUserWarnings();
    await this.loadNextPage();
  }

  protected async showmore(): Promise<void> {
    if (await this.networkService.ensureOnline()) await this.loadNextPage();
  }

  protected async tryLoadingAgain(): Promise<void> {
    await (this.pageNo ? this.showmore() : this.refreshList());
  }

  protected async openStockPO(order: PurchaseOrderSummary): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    const { isComingFromJob, costCenterId } = this;
    const content = this.translate.instant(isComingFromJob ? 'Loading Job PO...' : 'Loading Stock PO...');
    await this.loadingService.present({ content });
    try {
      const companyId = isComingFromJob ? order.companyId : await this.getCompanyId();
      const stockPurchaseOrder = await this.ordersService.downloadStockPOInfo(order.orderNo, companyId);
      if (!stockPurchaseOrder) return this.tellGone(order);
      order.isReceived = stockPurchaseOrder.isReceived;
      const storageDevices = (await this.ordersService.getStorageDevices(order.companyId)) ?? [];
      const { navParams } = this.navParamsService;
      this.navParamsService.navParams = { ...navParams, stockPurchaseOrder, storageDevices, costCenterId };
      await this.navController.navigateForward('/stock-po');
    } catch (error) {
      if (this.errors.isExpiredSession(error)) return;
      const advice = isComingFromJob ? '' : ` ${this.translate.instant('Please refresh the page.')}`;
      void this.toastService.presentToast(this.errors.getReason(error) + advice, ToastOptions.untilClosed());
    } finally {
      await this.loadingService.dismiss();
    }
  }

  protected async navigateToCreateStockPO(): Promise<void> {
    if (await this.networkService.ensureOnline()) await this.navController.navigateForward('/online-suppliers-list');
  }

  private showOrdersOfJob(): void {
    const orders = this.navParamsService.get<PurchaseOrderSummary[]>('purchaseOrders', []);
    this.show(sortedBy(orders, [({ orderNo }) => -orderNo]));
  }

  private async readOrdersOfJob(): Promise<void> {
    const project = this.navParamsService.get<ProjectTS>('projectInfo');
    const purchaseOrders = await this.purchaseOrderService.readOrders(project, this.costCenterId);
    Object.assign(this.navParamsService.navParams, { purchaseOrders });
    this.showOrdersOfJob();
  }

  private tellGone(order: PurchaseOrderSummary): void {
    this.show(this.stockPurchaseOrders.filter(other => other !== order));
    if (this.isComingFromJob) void this.readOrdersOfJob();
    void this.toastService.presentToast(this.translate.instant(ORDER_GONE));
  }

  private async loadNextPage(): Promise<void> {
    const awaited = (this.awaited = {});
    Object.assign(this, { isLoading: true, showMore: false, tryAgain: false });
    const pageNo = this.pageNo + 1;
    const companyId = await this.getCompanyId();
    const { success, data = [] } = await this.ordersService.downloadStockPurchaseOrders(pageNo, companyId);
    if (awaited !== this.awaited) return;
    this.isLoading = false;
    this.tryAgain = !success;
    if (!success) return;
    this.showMore = data.length === A_PAGE;
    if (data.length || pageNo === 1) this.pageNo = pageNo;
    else void this.toastService.presentToast(this.translate.instant('No stock purchase orders found.'));
    // A new order may have moved the last order of one page to the next, which then lists it again.
    const listed = this.stockPurchaseOrders.map(({ orderNo }) => orderNo);
    this.show([...this.stockPurchaseOrders, ...data.filter(({ orderNo }) => !listed.includes(orderNo))]);
  }

  private show(orders: PurchaseOrderSummary[]): void {
    this.stockPurchaseOrders = orders;
    this.days = [];
    for (const order of orders) {
      const { dateOrdered: date } = order;
      if (this.days.at(-1)?.date === date) this.days.at(-1)!.orders.push(order);
      else this.days.push({ date, orders: [order] });
    }
  }

  private async loadStorageDevices(): Promise<void> {
    await this.ordersService.downloadStorageDevices(await this.getCompanyId());
  }

  /** Reads the office's warnings again, which may have changed with an order. */
  private async updateUserWarnings(): Promise<void> {
    try {
      await this.userAPIService.updateCurrentUser();
      await this.warnings?.checkWarnings();
    } catch (error) {
      this.logService.log('updateUserWarnings() failed', error);
    }
  }

  private async getCompanyId(): Promise<number> {
    return (await this.userService.getDefaultCompanyID()) ?? 0;
  }
}
