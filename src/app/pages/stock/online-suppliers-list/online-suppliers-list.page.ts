import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SetupService } from '../../../areas/company/setup.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { StockPurchaseOrder, StorageDeviceRecord, Supplier } from '../../../areas/stock/purchase-order';
import { PurchaseOrderService } from '../../../areas/stock/purchase-order.service';
import { NewJobOrder, StockPurchaseOrdersService } from '../../../areas/stock/stock-purchase-orders.service';
import { SupplierSearch } from '../../../areas/stock/supplier-search.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { Once } from '../../../base/basics/once';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { Company } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { CompanySelectComponent } from '../../../components/company-select/company-select.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SearchResultsComponent } from '../../../components/search-results/search-results.component';

interface Params {
  /** Whether the order is for the cost centre of a job. */
  isComingFromJob?: boolean;
  /** With "/purchase-orders", the office gets a request instead of an order. */
  page?: string;
  projectInfo?: ProjectTS;
  costCenterId?: number;
}

/** Finds the supplier of a new purchase order, and creates that order. */
@Component({
  selector: 'page-online-suppliers-list',
  templateUrl: './online-suppliers-list.page.html',
  styleUrl: './online-suppliers-list.page.scss',
  imports: [
    CompanySelectComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonInput,
    IonItem,
    IonList,
    IonSpinner,
    PageHeaderComponent,
    SearchResultsComponent,
    TranslatePipe,
  ],
  providers: [SupplierSearch],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OnlineSuppliersListPage implements OnDestroy, OnInit {
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly ordersService = inject(StockPurchaseOrdersService);
  private readonly purchaseOrderService = inject(PurchaseOrderService);
  private readonly setupService = inject(SetupService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  protected readonly search = inject(SupplierSearch);

  private readonly params = this.navParamsService.read<Params>();
  private readonly isForJob = !!this.params.isComingFromJob;
  private readonly isRequest = !this.isForJob && this.params.page === '/purchase-orders';
  private readonly once = new Once();

  protected companies?: Company[];

  async ngOnInit(): Promise<void> {
    const isForStock = !this.isForJob && !this.isRequest;
    const companyId = isForStock ? null : this.params.projectInfo?.companyId;
    this.search.companyId = companyId ?? (await this.userService.getDefaultCompanyID()) ?? 0;
    if (isForStock) this.companies = await this.setupService.getMulticompanyList();
    await this.search.search();
  }

  ngOnDestroy(): void {
    this.search.stop();
  }

  protected async selectCompany(companyId: number): Promise<void> {
    // The suppliers of the previous company must go, even if there is no network to load others.
    Object.assign(this.search, { companyId, results: [] });
    await this.search.search();
  }

  protected async choose(supplier: Supplier): Promise<void> {
    if (this.isRequest) await this.open('/po-notes', { supplier });
    else await this.once.take('order', () => this.order(supplier.ID));
  }

  private async order(supplierID: number): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    const { isForJob } = this;
    const { companyId } = this.search;
    const content = this.translate.instant(isForJob ? 'Creating Job Purchase Order' : 'Creating Stock Purchase Order');
    await this.loadingService.present({ content });
    try {
      const storageDevices = await this.ordersService.getStorageDevices(companyId);
      if (!storageDevices) return this.tell(translatable('Unable to create stock purchase order.'));
      const storageDeviceId = await this.getDefaultStorageDeviceID(storageDevices);
      if (!storageDeviceId) {
        this.tell(translatable('Unable to create stock purchase order. No storage device available.'));
        await this.navController.navigateBack('/stock-po-list');
        return;
      }
      // Makes the list of orders read itself again, even if the server's answer gets lost.
      this.ordersService.refreshPoList = true;
      const stockPurchaseOrder = await this.ordersService.createStockPO(
        isForJob ? this.getJobOrder(supplierID) : { storageDeviceId, companyId, supplierID },
      );
      if (!stockPurchaseOrder) return;
      const more = isForJob ? { purchaseOrders: await this.listOnJob(stockPurchaseOrder) } : { storageDevices };
      await this.open('/stock-po', { stockPurchaseOrder, companyId, ...more });
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private getJobOrder(supplierID: number): NewJobOrder {
    const { tarVEXId, jobName } = this.params.projectInfo!;
    const { companyId } = this.search;
    return { jobNo: tarVEXId!, costCenterId: this.params.costCenterId!, supplierID, notes: '', companyId, jobName };
  }

  private listOnJob(order: StockPurchaseOrder) {
    const { projectInfo, costCenterId } = this.params;
    return this.purchaseOrderService.addToCostCenter(projectInfo!, costCenterId!, order);
  }

  /** The technician's own storage device, or else the default one of the company. */
  private async getDefaultStorageDeviceID(devices: StorageDeviceRecord[]): Promise<number> {
    const own = await this.userService.getStorageDevice();
    const device = devices.find(({ ID }) => ID === own?.id) ?? devices.find(({ IsDefault }) => IsDefault);
    return device?.ID ?? 0;
  }

  private open(address: string, params: object): Promise<boolean> {
    this.navParamsService.navParams = { ...this.navParamsService.navParams, ...params };
    return this.navController.navigateForward(address);
  }

  private tell(text: string): void {
    void this.toastService.presentToast(this.translate.instant(text), ToastOptions.untilClosed());
  }
}
