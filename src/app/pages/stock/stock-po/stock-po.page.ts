import { DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { StockPurchaseOrder, StockPurchaseOrderItem, StorageDeviceRecord } from '../../../areas/stock/purchase-order';
import { StockItemService } from '../../../areas/stock/stock-item.service';
import { StockPurchaseOrdersService } from '../../../areas/stock/stock-purchase-orders.service';
import { AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { LoadFailureComponent } from '../../../components/load-failure/load-failure.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';

/** A purchase order for stock or for a job: what is ordered, where it goes, and the way to receive it. */
@Component({
  selector: 'page-stock-po',
  templateUrl: './stock-po.page.html',
  styleUrl: './stock-po.page.scss',
  imports: [
    DecimalPipe,
    FormatCurrencyPipe,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSelect,
    IonSelectOption,
    IonToolbar,
    LoadFailureComponent,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockPoPage implements OnDestroy, OnInit {
  private readonly alertService = inject(AlertService);
  private readonly commonService = inject(CommonService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly ordersService = inject(StockPurchaseOrdersService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stockItemService = inject(StockItemService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly isComingFromJob = this.navParamsService.get('isComingFromJob', false);
  protected readonly pageTitle = translatable(this.isComingFromJob ? 'Job Purchase Order' : 'Stock Purchase Order');
  protected readonly projectInfo = this.navParamsService.get<ProjectTS | null>('projectInfo', null);
  protected readonly storageDevices = this.navParamsService.get<StorageDeviceRecord[]>('storageDevices', []);
  private readonly sectionDepartmentId = this.isComingFromJob ? this.navParamsService.get<number>('costCenterId') : 0;

  protected stockPurchaseOrder = this.navParamsService.get<StockPurchaseOrder>('stockPurchaseOrder');
  protected readonly defaultStorageDevice = this.storageDevices.find(
    ({ ID }) => ID === this.stockPurchaseOrder.storageId,
  );

  /** What was changed here and isn't saved. All else shows as the server has it. */
  private edits: { storageDevice?: number; notes?: string } = {};
  protected isGone = false;
  /** Whether the items may have changed on the server, but could not be read again. */
  protected isOutdated = false;

  /** Whether the server sends the items of an order. Servers before 12.0 don't. */
  protected isCompatible = true;
  protected isAllowedViewingPricing = true;

  protected get storageDevice(): number {
    return this.edits.storageDevice ?? this.stockPurchaseOrder.storageId;
  }

  protected get hasEdits(): boolean {
    return Object.keys(this.edits).length > 0;
  }

  private get notes(): string {
    return this.edits.notes ?? this.stockPurchaseOrder.privateNotes;
  }

  constructor() {
    // The requests for the items of this order name a module, which depends on `isFromPO` and `isInvoicing`.
    this.addNavParams({ isFromPO: true });
    this.stockItemService.isInvoicing = false;
    inject(ObservableService)
      .updatePOSubscriber.pipe(takeUntilDestroyed())
      .subscribe(() => void this.updateStockPOInfo());
  }

  async ngOnInit(): Promise<void> {
    this.isCompatible = await this.commonService.isMobileAPIVersionGTE('12.0');
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowedViewingPricing = !!general.viewPricing;
  }

  ngOnDestroy(): void {
    // Resets the parameter `isFromPO`. Otherwise the next list of items would also be one for a purchase order.
    this.navParamsService.reset('isFromPO');
  }

  protected async goBack(): Promise<void> {
    const isLeft =
      !this.hasEdits ||
      (await this.alertService.confirm(
        {
          type: 'discard',
          title: this.translate.instant('Your changes are not saved.'),
          proceedText: this.translate.instant('Discard'),
        },
        true,
      ));
    if (isLeft) await this.navController.navigateBack('/stock-po-list');
  }

  protected setStorageDevice(id: number): void {
    this.edits.storageDevice = id;
  }

  protected async openNotes(): Promise<void> {
    const inputScripts = this.stockPurchaseOrder.scripts ?? [];
    const result = await this.workNotesService.open({ notes: this.notes, title: translatable('Notes'), inputScripts });
    if (!result?.notesHasChanged) return;
    this.edits.notes = result.notes;
  }

  protected async updateStockPO(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    const { isComingFromJob, ordersService, stockPurchaseOrder } = this;
    const { companyId, orderNo } = stockPurchaseOrder;
    const content = this.translate.instant(isComingFromJob ? 'Updating Job PO...' : 'Updating Stock PO...');
    await this.loadingService.present({ content });
    try {
      // Reads the order first, because the request names all fields: those that weren't changed here must not undo what
      // the office has changed.
      if (!this.takeOrder(await ordersService.downloadStockPOInfo(orderNo, companyId))) return;
      const { notes: orderNotes, storageDevice: storageDeviceId } = this;
      await ordersService.updateStockPO({
        companyId,
        orderNo,
        orderNotes,
        ...(!isComingFromJob && { storageDeviceId }),
      });
      ordersService.refreshPoList = true;
      const text = this.translate.instant(
        isComingFromJob ? 'Job purchase order updated.' : 'Stock purchase order updated.',
      );
      void this.toastService.presentToast(text);
      await this.navController.navigateBack('/stock-po-list');
    } catch (error) {
      this.errors.tell(error);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  protected async openMaterials(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    this.setStockItemNavParams();
    await this.navController.navigateForward('/stock-item-list');
  }

  protected async openItemDetail(item: StockPurchaseOrderItem): Promise<void> {
    this.setStockItemNavParams({ item, isFromCC: true });
    await this.navController.navigateForward('/stock-item-details');
  }

  protected async confirmDeleteItem(item: StockPurchaseOrderItem): Promise<void> {
    const title = this.translate.instant('Delete this item?');
    const isSure = await this.alertService.confirm({
      type: 'discard',
      title,
      proceedText: this.translate.instant('Yes'),
    });
    if (!isSure || !(await this.networkService.ensureOnline())) return;
    await this.loadingService.present({ content: this.translate.instant('Updating Data...') });
    // The order is read again even after a refusal, because somebody else may have changed it.
    await this.stockItemService.deletePOItem(this.stockPurchaseOrder, item);
    await this.updateStockPOInfo();
    await this.loadingService.dismiss();
  }

  protected async tryAgain(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.loadingService.present({ content: this.translate.instant('Updating Data...') });
    await this.updateStockPOInfo();
    await this.loadingService.dismiss();
  }

  protected async gotoReceiptPO(): Promise<void> {
    const { companyId, orderNo, accountingCategories } = this.stockPurchaseOrder;
    this.addNavParams({ companyId, orderNo, accountingCategory: accountingCategories ?? [] });
    await this.navController.navigateForward('/receipt-purchase-order');
  }

  /** Reads the order from the server again. What was typed here stays. */
  private async updateStockPOInfo(): Promise<void> {
    const { orderNo, companyId } = this.stockPurchaseOrder;
    try {
      this.takeOrder(await this.ordersService.downloadStockPOInfo(orderNo, companyId));
      this.isOutdated = false;
    } catch (error) {
      this.isOutdated = true;
      this.logService.err('Function updateStockPOInfo() in stock-po.page failed : error: ', error);
    }
  }

  private takeOrder(order?: StockPurchaseOrder): boolean {
    this.isGone = !order;
    if (order) {
      this.stockPurchaseOrder = order;
      this.addNavParams({ stockPurchaseOrder: order });
    } else this.edits = {};
    this.ordersService.refreshPoList = true;
    return !!order;
  }

  /** Hands over what the pages for choosing and showing items need. */
  private setStockItemNavParams(more: object = {}): void {
    const { companyId, supplierId, orderNo: stockPOId } = this.stockPurchaseOrder;
    this.addNavParams({
      companyId,
      supplierId,
      stockPOId,
      storageId: this.storageDevice,
      sectionDepartmentId: this.sectionDepartmentId,
      ...more,
    });
  }

  private addNavParams(params: object): void {
    this.navParamsService.navParams = { ...this.navParamsService.navParams, ...params };
  }
}
