import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { LaborApiService } from '../../../areas/stock/labor-api.service';
import { lineIdAfter } from '../../../areas/stock/online-item';
import { StockItemService } from '../../../areas/stock/stock-item.service';
import { AlertService } from '../../../base/basics/alert.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { NetworkService } from '../../../base/device/network.service';
import { ItemList } from '../../../base/server/item-list';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { ItemListComponent } from '../../../components/item-list/item-list.component';
import { ItemRowComponent } from '../../../components/item-list/item-row.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { labourPlace } from '../labour-place';

/** A line of labour on the cost centre. */
interface Line {
  /** The id of the labour rate. */
  id: number;
  time: number | string;
  dbID: number;
}

/** A labour rate with the hours that the technician wants on the cost centre. */
type ListedRate = LabourRate & { time?: number | null; dbID?: number };

/** The labour of a cost centre: hours for each rate, or only ticks if the server works out the hours. */
@Component({
  selector: 'page-online-labour',
  templateUrl: './online-labour.page.html',
  imports: [
    AsyncPipe,
    FormatCurrencyPipe,
    IonButton,
    IonContent,
    ItemListComponent,
    ItemRowComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OnlineLabourPage implements ViewWillEnter {
  private readonly alertService = inject(AlertService);
  private readonly laborApiService = inject(LaborApiService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly observableService = inject(ObservableService);
  private readonly projectsAPIService = inject(TimesheetProjectsAPIService);
  protected readonly canViewPricing = inject(MobileSecurityGroupService).canViewPricing();
  protected readonly priceLabel = inject(StockItemService).getPriceLabel();
  protected readonly priceKey = inject(NumbersService).isUSBuild ? 'sellRate' : 'sellRateInc';

  protected readonly place = labourPlace(this.navParamsService);
  private readonly customerId = Number(this.navParamsService.get<ProjectTS>('projectInfo').customerId);
  protected readonly isAuto = this.place.isAutoCalculateLabour;
  private lines = (this.navParamsService.get<ProjectCostCenter>('selectedCostCentre').labour ?? []) as Line[];

  private rates?: ListedRate[];
  protected readonly list = new ItemList<ListedRate>({
    isReachable: async () => !!this.rates || this.networkService.ensureOnline(),
    getItems: ({ term }) => this.findRates(term),
  });
  protected hasEdits = false;

  private hasSent = false;
  /** Whether the lines of the cost centre may have changed on the server since they were read. */
  private areLinesOutdated = false;
  /** Rates that were sent since the lines were read. They may have arrived, even if they were changed back here. */
  private readonly sent = new Set<ListedRate>();
  private readonly once = new Once();

  constructor() {
    void this.list.refresh();
  }

  ionViewWillEnter(): void {
    this.hasEdits ||= !!this.navParamsService.get('hasEdit', false);
    this.navParamsService.navParams['hasEdit'] = false;
  }

  protected async goBack(): Promise<void> {
    await this.once.take('leave', async () => {
      if (!this.hasEdits || (await this.alertService.confirmDiscard())) await this.leave();
    });
  }

  protected changeTime(rate: ListedRate, time: number | null): void {
    rate.time = time;
    this.hasEdits = true;
  }

  protected setTime(rate: ListedRate, isAdded: boolean): void {
    rate.isAdded = isAdded;
    this.changeTime(rate, isAdded ? Number(this.lineOf(rate)?.time ?? 0) : 0);
  }

  protected async openItem(item: ListedRate): Promise<void> {
    this.navParamsService.navParams = { ...this.navParamsService.navParams, item, showDoneButton: false };
    await this.navController.navigateForward('/online-labour-details');
  }

  protected async addLabour(): Promise<void> {
    await this.once.take('leave', async () => {
      if (!(await this.networkService.ensureOnline())) return;
      this.hasSent = true;
      if (await this.writeLines()) await this.leave();
    });
  }

  /**
   * Leaves the page. After any attempt to send, the cost centre reads its data again, because some of the lines may
   * have arrived.
   */
  private async leave(): Promise<void> {
    if (this.hasSent) this.observableService.updateProjectInfoSubscriber.next();
    await this.navController.pop();
  }

  private async findRates(term: string) {
    if (!this.rates) {
      const { companyID, isInvoicing } = this.place;
      this.rates = await this.laborApiService.getRates(companyID, this.customerId, isInvoicing);
      for (const rate of this.rates) this.takeLine(rate);
    }
    const items = this.rates.filter(({ name }) => name.toLowerCase().includes(term.toLowerCase()));
    return { items, total: items.length };
  }

  /**
   * Sends edited, added and deleted lines, one after the other. After a failure, the next attempt sends only what the
   * cost centre still lacks.
   */
  private async writeLines(): Promise<boolean> {
    const { laborApiService, place } = this;
    if (this.areLinesOutdated && !(await this.readLines())) return false;
    const changed = this.rates!.filter(rate => this.isChanged(rate));
    for (const rate of changed) rate.dbID = this.lineOf(rate)?.dbID ?? rate.dbID;
    const wanted = changed.filter(rate => this.isWanted(rate));
    const edited = wanted.filter(rate => this.lineOf(rate));
    const added = wanted.filter(rate => !this.lineOf(rate));
    const deleted = changed.filter(rate => !this.isWanted(rate));
    this.areLinesOutdated = true;
    for (const rate of changed) this.sent.add(rate);
    const isEdited = !edited.length || (await laborApiService.submitUpdatedLabour(edited, place));
    const isAdded = isEdited && (!added.length || (await laborApiService.submitLabour(added, place)));
    if (isAdded === 'repeated') return this.writeLines();
    const isWritten = isAdded && (!deleted.length || (await this.deleteLines(deleted)));
    if (!isWritten) await this.readLines();
    return isWritten;
  }

  private async deleteLines(rates: ListedRate[]): Promise<boolean> {
    try {
      return await this.laborApiService.submitDeletedItems(rates, this.place);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** Reads the lines of the cost centre again. Rates that were changed here keep their hours. */
  private async readLines(): Promise<boolean> {
    const { companyID, costcenterID, isInvoicing, isQuote, projectId } = this.place;
    const module = isInvoicing ? 'IV' : 'QS';
    const project = await this.projectsAPIService.downloadProject(companyID, projectId, isQuote, module);
    if (!project) return false;
    const unchanged = this.rates!.filter(rate => !this.isChanged(rate) && !this.sent.has(rate));
    this.sent.clear();
    const lines = (project.getCostCenterById(costcenterID)?.labour ?? []) as Line[];
    for (const rate of this.rates!) {
      const ofRate = lines.filter(({ id }) => id === rate.tarVEXId);
      rate.dbID = lineIdAfter(rate.dbID, this.lines, ofRate);
    }
    this.lines = lines;
    for (const rate of unchanged) this.takeLine(rate);
    this.areLinesOutdated = false;
    return true;
  }

  private takeLine(rate: ListedRate): void {
    const line = this.lineOf(rate);
    Object.assign(rate, { isAdded: !!line, time: line && Number(line.time), dbID: line?.dbID ?? rate.dbID });
  }

  /**
   * The line of a labour rate. If the cost centre has two lines with that rate, this is the first, and the second isn't
   * changed.
   */
  private lineOf({ dbID, tarVEXId }: ListedRate): Line | undefined {
    return this.lines.find(line => (dbID ? line.dbID === dbID : line.id === tarVEXId));
  }

  private isWanted({ isAdded, time }: ListedRate): boolean {
    return this.isAuto ? isAdded : !!time;
  }

  private isChanged(rate: ListedRate): boolean {
    const line = this.lineOf(rate);
    return this.isAuto ? rate.isAdded !== !!line : Number(rate.time ?? 0) !== Number(line?.time ?? 0);
  }
}
