import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemDivider } from '@ionic/angular/ion-item-divider';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectSection } from '../../../areas/projects/project-section';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { ProjectApiService } from '../../../areas/sales/project-api.service';
import { OpenCard } from '../../../areas/service/open-card';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';

/** The sections and cost centres of a quote, with their prices. Changes are made on the server at once. */
@Component({
  selector: 'cost-centre-list',
  templateUrl: './cost-centre-list.component.html',
  styleUrl: './cost-centre-list.component.scss',
  imports: [FormatCurrencyPipe, IonButton, IonCard, IonIcon, IonItem, IonItemDivider, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreListComponent implements OnInit {
  private readonly alertService = inject(AlertService);
  private readonly configService = inject(ConfigService);
  private readonly loadingService = inject(LoadingService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly openCards = inject(OpenCardsService);
  private readonly projectApi = inject(ProjectApiService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) card!: OpenCard;

  protected isAllowedViewPricing = 1;
  protected isUsBuild = false;
  protected runningCostCenterId?: number;

  constructor() {
    inject(EventService)
      .events.EVENT_TIMESHEET_IS_RECORDING_CHANGE.pipe(takeUntilDestroyed())
      .subscribe(() => void this.readRunning());
  }

  async ngOnInit(): Promise<void> {
    void this.readRunning();
    this.isUsBuild = await this.configService.isUSBuild();
    this.isAllowedViewPricing = (await this.securityGroupService.getUserSecurityGroup()).general.viewPricing;
  }

  /** Opens a cost centre, or a new one if none is given. */
  protected async goToCostCentre(selectedSection: ProjectSection, costCentre?: ProjectCostCenter): Promise<void> {
    if (costCentre?.isLocked) return;
    const { projectInfo } = this.card;
    this.navParamsService.navParams = { projectInfo, selectedSection, selectedCostCentre: costCentre ?? null };
    await this.navController.navigateForward('/cost-centre-tabs');
  }

  protected async addSection(): Promise<void> {
    const title = this.translate.instant('Section Name');
    await this.alertService.present({
      type: 'confirm',
      title,
      requiresInput: true,
      isInputNeeded: true,
      inputName: 'name',
      inputPlaceHolder: title,
      proceedText: this.translate.instant('Save'),
      proceedHandler: ({ name }) => void this.handleAddSection(name),
    });
  }

  protected async confirmDeleteItem({ sectionId, tarVEXId }: ProjectCostCenter): Promise<void> {
    const isConfirmed = await this.alertService.confirm({
      type: 'discard',
      title: this.translate.instant('Delete this option?'),
      proceedText: this.translate.instant('Yes'),
    });
    if (!isConfirmed) return;
    const { companyId, tarVEXId: quoteId } = this.card.projectInfo;
    await this.update(async () => {
      await this.projectApi.deleteCostCenter(companyId!, quoteId!, sectionId, tarVEXId, 'QS');
      // The quote is read again even if the server refused to delete the cost centre: the office may have changed the
      // quote.
      return (await this.projectsAPI.downloadProject(companyId!, quoteId!, true, 'QS')) || undefined;
    });
  }

  private async handleAddSection(SectionName: string): Promise<void> {
    const { projectInfo } = this.card;
    const { companyId, tarVEXId } = projectInfo;
    // Identifies the new section for `Unanswered`, until the quote has other sections.
    const newOne = [tarVEXId, ...projectInfo.sections.map(section => section.tarVEXId)].join();
    const body = { Description: '', SectionName };
    await this.update(async () => {
      const added = await this.projectApi.addSection(companyId!, tarVEXId!, 'QS', body, newOne);
      if (!added?.['Id']) return undefined;
      const { Id, SectionName: name, IsVariation: isVariation, CostCenters: costCenters = [] } = added;
      projectInfo.setNewSection({ tarVEXId: Id, name, isVariation, costCenters });
      return projectInfo;
    });
  }

  /** Makes a change on the server. The card takes over the quote that `change` gives. */
  private async update(change: () => Promise<ProjectTS | undefined>): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.loadingService.present({ content: this.translate.instant('Updating Data ...') });
    try {
      const quote = await change();
      if (quote) await this.openCards.takeOver(quote);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async readRunning(): Promise<void> {
    const running = await this.scheduleBlockTSService.getDbData();
    this.runningCostCenterId = running?.projectInfo?.['isQuote'] ? running.schedule?.['associatedId'] : undefined;
  }
}
