import { ChangeDetectionStrategy, Component, OnDestroy, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { NumbersService } from '../../../areas/prices/numbers.service';
import {
  ITEM_TYPE_CATALOGUE,
  ITEM_TYPE_PREBUILD,
  ITEM_TYPE_SERVICE_FEE,
  ITEM_TYPE_STOCK,
} from '../../../areas/projects/item-type';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { ItemLine, OnlineItem } from '../../../areas/stock/online-item';
import { OnlineItems } from '../../../areas/stock/online-items';
import { OrderAdditionsService } from '../../../areas/stock/order-additions.service';
import { OrderPlace, StockItemService, idOf } from '../../../areas/stock/stock-item.service';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ItemList } from '../../../base/server/item-list';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ServerRecord } from '../../../base/store/server-record';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { ItemRowComponent } from '../../../components/item-list/item-row.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

interface Kind {
  title: string;
  search: string;
  isBeta?: boolean;
  /** Whether the top level also lists items, beside the groups. */
  hasTopItems?: boolean;
}

const KINDS: Record<number, Kind> = {
  [ITEM_TYPE_CATALOGUE]: {
    title: translatable('Catalogue Items'),
    search: translatable('Search catalogue'),
    isBeta: true,
    hasTopItems: true,
  },
  [ITEM_TYPE_PREBUILD]: { title: translatable('Pre-builds Items'), search: translatable('Search prebuild') },
  [ITEM_TYPE_STOCK]: { title: translatable('Stock Items'), search: translatable('Search stock'), isBeta: true },
  [ITEM_TYPE_SERVICE_FEE]: { title: translatable('Service Fees'), search: translatable('Search service fee') },
};

/** Items of the server to choose from. The chosen ones are sent to a cost centre or a purchase order at once. */
@Component({
  selector: 'page-stock-item-list',
  templateUrl: './stock-item-list.page.html',
  imports: [
    FormatCurrencyPipe,
    IonButton,
    IonContent,
    ItemListComponent,
    ItemRowComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  providers: [OrderAdditionsService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockItemListPage implements OnDestroy {
  private readonly alertService = inject(AlertService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly numbersService = inject(NumbersService);
  private readonly observableService = inject(ObservableService);
  private readonly orderAdditions = inject(OrderAdditionsService);
  private readonly projectsAPIService = inject(TimesheetProjectsAPIService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stockItemService = inject(StockItemService);
  private readonly translate = inject(TranslateService);

  protected readonly isFromPO = !!this.navParamsService.get('isFromPO', false);
  private readonly type = this.isFromPO ? ITEM_TYPE_CATALOGUE : this.navParamsService.get<number>('type');
  protected readonly kind = KINDS[this.type] ?? KINDS[ITEM_TYPE_CATALOGUE];

  private readonly project = this.isFromPO ? undefined : this.navParamsService.get<ProjectTS>('projectInfo');
  private readonly costCentre = this.isFromPO ? undefined : this.getCostCentre();
  protected readonly companyId = this.project?.companyId ?? this.navParamsService.get<number>('companyId');
  private readonly order = this.isFromPO ? this.getOrder() : undefined;

  protected readonly list: ItemList<OnlineItem>;
  protected readonly taxLabel = this.translate.instant(this.numbersService.isUSBuild ? 'Ex Tax' : 'Inc Tax');
  protected isAllowedViewingPricing = true;
  protected isPageEdited = false;

  private hasSent = false;
  /** Whether the lines of the cost centre may have changed on the server since they were read. */
  private areLinesOutdated = false;
  private readonly once = new Once();

  constructor() {
    const { companyId, isFromPO, project, stockItemService, type } = this;
    stockItemService.resetData();
    stockItemService.isInvoicing = !!this.navParamsService.get('isInvoicing', false);
    if (isFromPO) Object.assign(stockItemService, { isFromPO, supplierId: this.navParamsService.get('supplierId') });
    else stockItemService.existingItems = this.linesOf(this.costCentre);
    const { tarVEXId: projectId, isQuote } = project ?? {};
    this.list = new ItemList(new OnlineItems({ type, companyId, projectId: projectId ?? 0, isQuote }));
    void this.list.refresh();
    void this.applySecuritySettings();
    this.observableService.isStockItemQtyChanged
      .pipe(takeUntilDestroyed())
      .subscribe(isChanged => (this.isPageEdited ||= isChanged));
  }

  ngOnDestroy(): void {
    this.stockItemService.resetData();
  }

  protected async goBack(): Promise<void> {
    await this.once.take('leave', async () => {
      const isLeft = !this.isPageEdited || (await this.alertService.confirmDiscard());
      if (isLeft) await this.leave();
    });
  }

  protected setQty(item: OnlineItem, qty: number | null): void {
    item.qty = qty;
    this.isPageEdited = true;
  }

  protected async openItem(item: OnlineItem): Promise<void> {
    if ('isImageAvailable' in item && item.isImageAvailable && !(await this.networkService.ensureOnline())) return;
    const { navParams } = this.navParamsService;
    this.navParamsService.navParams = { ...navParams, item, isFromCC: false };
    await this.navController.navigateForward('/stock-item-details');
  }

  protected async updateMaterials(): Promise<void> {
    await this.once.take('leave', async () => {
      if (!(await this.networkService.ensureOnline())) return;
      this.hasSent = true;
      if (await (this.order ? this.orderAdditions.add(this.order, this.getChoice()) : this.writeLines()))
        await this.leave();
    });
  }

  /**
   * Leaves the page. After any attempt to send, the page beneath reads its data again, because some of the lines may
   * have arrived.
   */
  private async leave(): Promise<void> {
    const { updatePOSubscriber, updateProjectInfoSubscriber } = this.observableService;
    if (this.hasSent) (this.isFromPO ? updatePOSubscriber : updateProjectInfoSubscriber).next();
    await this.navController.pop();
  }

  private getChoice() {
    const chosen = this.stockItemService.stockItems.filter(({ qty }) => qty);
    return Object.fromEntries(chosen.map(({ tarVEXId, qty }) => [tarVEXId!, qty!]));
  }

  /**
   * Sends edited, added and deleted lines, one after the other. After a failure, the next attempt sends only what the
   * cost centre still lacks.
   */
  private async writeLines(): Promise<boolean> {
    const { companyId, costCentre, project, stockItemService, type } = this;
    if (this.areLinesOutdated && !(await this.readLines())) return false;
    const { editedItems, newlyAddedItems, deletedItems } = stockItemService.separateItems();
    const { tarVEXId: projectId, isQuote } = project!;
    const { sectionId, tarVEXId: costCenterId } = costCentre!;
    const place = { companyId, projectId: projectId!, sectionId, costCenterId, isQuote };
    for (const item of newlyAddedItems)
      if (type === ITEM_TYPE_STOCK) stockItemService.linesBefore.set(this.keyOf(item), costCentre!.stockMaterials);
      // The list of catalogue items also shows lines from stock. An item that is new in that list has no line from
      // stock left, so it no longer counts as billed from stock.
      else if (type === ITEM_TYPE_CATALOGUE) stockItemService.linesBefore.delete(this.keyOf(item));
    this.areLinesOutdated = true;
    const isEdited = !editedItems.length || (await stockItemService.submitEditedItems(type, place, editedItems));
    const added =
      isEdited && (!newlyAddedItems.length || (await stockItemService.submitNewItems(type, place, newlyAddedItems)));
    if (added === 'repeated') return this.writeLines();
    const isWritten =
      added && (!deletedItems.length || (await stockItemService.submitDeletedItems(type, place, deletedItems)));
    if (!isWritten) await this.readLines();
    return isWritten;
  }

  private async readLines(): Promise<boolean> {
    const { companyId, costCentre, project, stockItemService } = this;
    const module = stockItemService.isInvoicing ? 'IV' : 'QS';
    const { tarVEXId, isQuote } = project!;
    const read = await this.projectsAPIService.downloadProject(companyId, tarVEXId!, isQuote, module);
    if (!read) return false;
    stockItemService.existingItems = this.linesOf(read.getCostCenterById(costCentre!.tarVEXId));
    this.areLinesOutdated = false;
    return true;
  }

  /**
   * The lines of the cost centre that are of the listed kind. The server keeps lines from stock as catalogue lines:
   * only this phone knows where they came from.
   */
  private linesOf(costCentre?: ProjectCostCenter | null): ItemLine[] {
    const { stockItemService, type } = this;
    const isFromStock = (line: ServerRecord) =>
      line['type'] === ITEM_TYPE_CATALOGUE &&
      stockItemService.linesBefore.get(this.keyOf(line))?.every(({ dbID }) => dbID !== line['dbID']);
    return (costCentre?.stockMaterials ?? []).filter(line => {
      if (type === ITEM_TYPE_SERVICE_FEE) return line['isServiceFee'];
      return line['type'] === type || (type === ITEM_TYPE_STOCK && isFromStock(line));
    });
  }

  private keyOf(item: OnlineItem | ItemLine): string {
    return `${this.costCentre!.tarVEXId} ${idOf(item)}`;
  }

  private getOrder(): OrderPlace {
    const { companyId, navParamsService } = this;
    return {
      companyId,
      orderId: navParamsService.get('stockPOId'),
      storageId: navParamsService.get('storageId'),
      sectionDepartmentId: navParamsService.get('sectionDepartmentId'),
    };
  }

  private getCostCentre(): ProjectCostCenter | null {
    return (
      this.navParamsService.get<ProjectCostCenter | null>('selectedCostCentre') ??
      this.project!.getCostCenterById(this.navParamsService.get<number>('newSelectedCCId'))
    );
  }

  private async applySecuritySettings(): Promise<void> {
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowedViewingPricing = !!general.viewPricing;
  }
}
