import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildPart } from '../../../areas/prices/prebuild-part';
import { ITEM_TYPE_CATALOGUE } from '../../../areas/projects/item-type';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { OnlineItem } from '../../../areas/stock/online-item';
import { StockItemService } from '../../../areas/stock/stock-item.service';
import { AlertService } from '../../../base/basics/alert.service';
import { ImagesService } from '../../../base/basics/images.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { translatable } from '../../../base/basics/translatable';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ServerRecord } from '../../../base/store/server-record';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';

const LINKS = [
  ['manual', translatable('Manual')],
  ['brochure', translatable('Brochure')],
  ['video', translatable('Video')],
  ['other', translatable('Other')],
] as const;

/** An item of a purchase order or cost centre, or one that is about to be added there. */
@Component({
  selector: 'page-stock-item-details',
  templateUrl: './stock-item-details.page.html',
  styleUrl: './stock-item-details.page.scss',
  imports: [
    FormatCurrencyPipe,
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonToggle,
    PageHeaderComponent,
    QuantityFieldComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockItemDetailsPage implements OnInit, ViewWillEnter, ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly commonService = inject(CommonService);
  private readonly imagesService = inject(ImagesService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly numbersService = inject(NumbersService);
  private readonly observableService = inject(ObservableService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stockItemService = inject(StockItemService);

  protected readonly isFromPO = !!this.navParamsService.get('isFromPO', false);
  protected readonly isFromCC = this.navParamsService.get<boolean>('isFromCC');
  /** Whether the phone's back button does nothing on this page. */
  private readonly isBackButtonOff = this.isFromPO || this.isFromCC;
  protected readonly item = this.navParamsService.get<ServerRecord>('item');
  private readonly type = this.isFromPO ? ITEM_TYPE_CATALOGUE : this.navParamsService.get<number>('type');
  protected readonly companyId = this.isFromPO
    ? this.navParamsService.get<number>('companyId')
    : this.navParamsService.get<ProjectTS>('projectInfo').companyId!;

  // The quantity and the add-ons can be changed here. An untouched quantity keeps its own decimals.
  protected qty: number | null = Number(this.item['qty']) || null;
  protected isAddonsApplied = !!this.item['isAddonsApplied'];

  protected isAllowedViewingPricing = true;
  protected price: number = this.isFromPO
    ? this.item['price'] || this.item['supplierTradePrice']
    : this.item['projectLevelSalePrice'];
  protected addonsPrice: number = this.item['addonsPrice'];
  protected offersAddons = false;
  protected picture = '';
  protected description = '';
  protected attachmentLinks: { name: string; link: string }[] = [];
  /** The time that the item takes, in hours. */
  protected time?: number;
  protected materialsUsed: PrebuildPart[] = [];

  private hasSent = false;
  private readonly once = new Once();

  private get isChanged(): boolean {
    return (this.qty ?? 0) !== Number(this.item['qty'] || 0) || this.isAddonsApplied !== !!this.item['isAddonsApplied'];
  }

  ngOnInit(): void {
    void this.applySecuritySettings();
    void this.loadDetails();
  }

  ionViewWillEnter(): void {
    if (this.isBackButtonOff) this.commonService.disableHardwareBackButton();
  }

  ionViewWillLeave(): void {
    if (this.isBackButtonOff) this.commonService.enableHardwareBackButton();
  }

  /** Leaves the page. If a list has opened it, the list gets the choice. Otherwise it asks before it drops a change. */
  protected async goBack(): Promise<void> {
    await this.once.take('leave', async () => {
      if (this.isFromCC) {
        if (this.isChanged && !(await this.alertService.confirmDiscard())) return;
      } else {
        const { isChanged } = this;
        this.keepChoice();
        this.observableService.isStockItemQtyChanged.next(isChanged);
      }
      await this.leave();
    });
  }

  protected async done(): Promise<void> {
    await this.once.take('leave', async () => {
      // After an earlier try, even an unchanged item is sent: the server may have got the change of that try.
      if (this.isChanged || this.hasSent) {
        this.hasSent = true;
        if (!(await (this.isFromPO ? this.submitStockPOItem() : this.submitCostCenterMaterial()))) return;
        this.keepChoice();
      }
      await this.leave();
    });
  }

  /**
   * Leaves the page. After any attempt to send, the page beneath reads its data again, because only the answer may have
   * got lost.
   */
  private async leave(): Promise<void> {
    const { updatePOSubscriber, updateProjectInfoSubscriber } = this.observableService;
    if (this.hasSent) (this.isFromPO ? updatePOSubscriber : updateProjectInfoSubscriber).next();
    await this.navController.pop();
  }

  private submitStockPOItem(): Promise<boolean> {
    const { companyId, item, qty } = this;
    const orderId = this.navParamsService.get<number>('stockPOId');
    if (!qty) return this.stockItemService.deletePOItem({ companyId, orderNo: orderId }, item);
    const storageId = this.navParamsService.get<number>('storageId');
    const sectionDepartmentId = this.navParamsService.get<number>('sectionDepartmentId');
    const order = { companyId, orderId, storageId, sectionDepartmentId };
    return this.stockItemService.submitEditedPOItems(order, [{ ...item, qty }]);
  }

  private submitCostCenterMaterial(): Promise<boolean> {
    const { companyId, isAddonsApplied, qty, type } = this;
    const { tarVEXId: projectId, isQuote } = this.navParamsService.get<ProjectTS>('projectInfo');
    const { sectionId, tarVEXId: costCenterId } = this.navParamsService.get<ProjectCostCenter>('selectedCostCentre');
    const place = { companyId, projectId: projectId!, sectionId, costCenterId, isQuote };
    const line = { ...this.item, qty, isAddonsApplied } as OnlineItem;
    return qty
      ? this.stockItemService.submitEditedItems(type, place, [line])
      : this.stockItemService.submitDeletedItems(type, place, [line]);
  }

  private keepChoice(): void {
    this.item['qty'] = this.qty;
    this.item['isAddonsApplied'] = this.isAddonsApplied;
  }

  private async applySecuritySettings(): Promise<void> {
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowedViewingPricing = !!general.viewPricing;
  }

  /** If the download fails, the page shows what the page before has handed over. */
  private async loadDetails(): Promise<void> {
    const { companyId, item, stockItemService, type } = this;
    const record = await stockItemService.loadItemDetail(type, companyId, item, true);
    if (!record) return;
    const details = stockItemService.convertDataToItemObj(type, record);
    const { attachments } = details;
    this.picture = this.imagesService.getImageURL(
      attachments.default.base64Content,
      attachments.default.fileType || 'image/png',
    );
    this.attachmentLinks = LINKS.map(([kind, name]) => ({ name, link: attachments[kind].link })).filter(
      ({ link }) => link,
    );
    if (!this.isFromPO) this.price = details.projectLevelSalePrice || this.price;
    this.addonsPrice = details.addonsPrice || this.addonsPrice;
    if (details instanceof PrebuildItem) {
      this.offersAddons = details.isAddonEnabled;
      const addonPrice = { taxExc: details.addonPrice, taxInc: details.addonPriceInc };
      this.addonsPrice = this.numbersService.getAmount(addonPrice) || this.addonsPrice;
      this.description = details.description;
      this.time = (this.offersAddons && details.addonTime) || details.time;
      this.materialsUsed = details.getParts();
    } else {
      this.offersAddons = details.addonApplied;
      this.time = details.estimatedTime || undefined;
    }
  }
}
