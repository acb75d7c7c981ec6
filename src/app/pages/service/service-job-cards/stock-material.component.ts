import { DatePipe } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  OnInit,
  Output,
  SimpleChanges,
  inject,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { JobMaterialsService } from '../../../areas/stock/job-materials.service';
import { MaterialGroup, toGroups } from '../../../areas/stock/material-lines';
import { PurchaseOrderService } from '../../../areas/stock/purchase-order.service';
import { StockItem } from '../../../areas/stock/stock-item';
import { Schedule } from '../../../areas/time/schedule';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { WindowService } from '../../../base/basics/window.service';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { QuantityFieldComponent } from '../../../components/quantity-field/quantity-field.component';
import { MaterialCountsService } from './material-counts.service';
import { MaterialsItemMultipleStoragePage } from './materials-item-multiple-storage.page';

/** The materials that were used on the day of a card, counted by the device that they came from. */
@Component({
  selector: 'stock-material',
  templateUrl: './stock-material.component.html',
  styleUrls: ['./card-table.scss', './stock-material.component.scss'],
  imports: [
    DatePipe,
    IonBadge,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonToggle,
    QuantityFieldComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StockMaterialComponent implements OnChanges, OnInit {
  private readonly commonService = inject(CommonService);
  protected readonly counts = inject(MaterialCountsService);
  private readonly jobMaterialsService = inject(JobMaterialsService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly purchaseOrderService = inject(PurchaseOrderService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly windowService = inject(WindowService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  /**
   * The technician's counts are written into this schedule. When the card hands over another one, the materials are
   * listed anew.
   */
  @Input({ required: true }) schedule!: Schedule;
  @Input() currentDate = '';
  @Input() isOnSite = false;
  @Input() jobCardOpen = false;
  @Input() purchaseOrders: ProjectCostCenter['purchaseOrders'] = [];
  /**
   * The card flips this flag to have the purchase orders counted again: orders may have been added to the same list,
   * which Angular doesn't notice.
   */
  @Input() poInfoChanged = false;

  @Output() readonly setHasEdits = new EventEmitter<true>();

  materialStock: MaterialGroup[] = [];
  protected unusedToggle = false;
  protected allowSelectCatalogueAndPrebuild = true;
  protected isEnablePOFromJobsAndQuotes = false;
  protected purchaseOrdersCount = 0;

  async ngOnInit(): Promise<void> {
    const { general, serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    this.allowSelectCatalogueAndPrebuild = !!general.selectCatalogueAndPrebuildGroups;
    const isEnabled = await this.timesheetConfigService.getIsEnablePOFromJobsAndQuotes(this.projectInfo.companyId);
    this.isEnablePOFromJobsAndQuotes = !!isEnabled && serviceGeneral.enablePOFromJobsAndQuotes === 1;
  }

  async ngOnChanges({ schedule }: SimpleChanges): Promise<void> {
    this.purchaseOrdersCount = this.purchaseOrderService.getPurchaseOrdersCount(this.purchaseOrders);
    if (!schedule) return;
    const lines = await this.jobMaterialsService.getStockMaterial(this.projectInfo, this.schedule);
    if (schedule.currentValue !== this.schedule) return;
    this.materialStock = toGroups(lines);
    this.isUnusedToggle();
  }

  async addUpdateItem(item: StockItem | CatalogueItem, quantity: number): Promise<void> {
    const { schedule, materialStock, projectInfo } = this;
    const { companyId } = projectInfo;
    await this.jobMaterialsService.addItemToMaterials(item, quantity, schedule, materialStock, companyId);
    this.isUnusedToggle();
  }

  protected addOne(group: MaterialGroup, quantity?: number): void {
    this.counts.addOne(group.itemOfGroup, group, this.schedule, quantity);
    this.setHasEdits.emit(true);
  }

  protected async subOne(group: MaterialGroup, event: Event): Promise<void> {
    this.setHasEdits.emit(true);
    await this.counts.subOne(group.itemOfGroup, group, this.schedule, event);
  }

  /**
   * Hides unused materials if the toggle is on. A material that was used stays in the list until the toggle is turned
   * off, even if its count goes back to zero.
   */
  protected isUnusedToggle(isOn = this.unusedToggle): void {
    this.unusedToggle = isOn;
    for (const { itemOfGroup, materialUsedByGroup } of this.materialStock)
      itemOfGroup.isToggleOn = isOn && (itemOfGroup.isToggleOn || materialUsedByGroup > 0);
  }

  protected async editStorage(materialItem: MaterialGroup): Promise<void> {
    const { projectInfo, schedule } = this;
    const inputs = { materialItem, schedule, projectInfo };
    // The window changes the counts of the card at once. It ignores the phone's back button, because the card would
    // then not count as edited.
    if (await this.windowService.open<boolean>(MaterialsItemMultipleStoragePage, inputs, true))
      this.setHasEdits.emit(true);
  }

  protected openStock(): Promise<boolean> {
    this.logService.log('Open stock ');
    return this.openItems('/stock');
  }

  protected async openCatalogue(): Promise<void> {
    this.logService.log('Open catalog ');
    await this.openItems(
      (await this.commonService.isMobileAPIVersionGTE('4.0')) ? '/catalog-list' : '/catalogue-items',
    );
  }

  private openItems(address: string): Promise<boolean> {
    const { projectInfo, schedule } = this;
    const { companyId } = projectInfo;
    this.navParamsService.navParams = { companyId, costCenterId: schedule.associatedId, projectInfo };
    return this.navController.navigateForward(address);
  }

  protected async openPurchaseOrders(): Promise<void> {
    const { isEnablePOFromJobsAndQuotes, projectInfo, purchaseOrders, schedule } = this;
    const params = { costCenterId: schedule.associatedId, projectInfo, purchaseOrders };
    if (await this.commonService.isMobileAPIVersionGTE('12.0')) {
      const { navParams } = this.navParamsService;
      this.navParamsService.navParams = { ...navParams, ...params, isComingFromJob: true, isEnablePOFromJobsAndQuotes };
      await this.navController.navigateForward('/stock-po-list');
    } else {
      this.navParamsService.navParams = params;
      await this.navController.navigateForward('/purchase-orders');
    }
  }
}
