import { ChangeDetectionStrategy, Component, Input, OnChanges, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemDivider } from '@ionic/angular/ion-item-divider';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { CostCenterAccessService } from '../../areas/projects/cost-center-access.service';
import { ProjectCostCenter } from '../../areas/projects/project-cost-center';
import { ProjectTS } from '../../areas/projects/project-ts';
import { OpenCard, UnsavedAssets } from '../../areas/service/open-card';
import { ServiceCardsService } from '../../areas/service/service-cards.service';
import { Once } from '../../base/basics/once';
import { ToastService } from '../../base/basics/toast.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';

interface Section {
  name: string;
  isVariation: boolean;
  rows: { costCenter: ProjectCostCenter; status?: string; colour?: string; isDisabled: boolean }[];
}

/** The cost centres of a job or quote with their mobile statuses of a day. Each leads to its card. */
@Component({
  selector: 'cost-center-overview',
  templateUrl: './cost-center-overview.component.html',
  styleUrl: './cost-center-overview.component.scss',
  imports: [IonCard, IonIcon, IonItem, IonItemDivider, IonLabel, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCenterOverviewComponent implements OnChanges {
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly commonService = inject(CommonService);
  private readonly costCenterAccess = inject(CostCenterAccessService);
  private readonly navController = inject(NavController);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  @Input({ required: true }) currentDate!: string;
  @Input() tempData?: UnsavedAssets;
  /** The card that led here. */
  @Input() servicejobCard?: OpenCard;

  private readonly once = new Once();
  protected sections: Section[] = [];
  protected ccTypeTitle = '';

  async ngOnChanges(): Promise<void> {
    await this.refreshData();
  }

  async refreshData(): Promise<void> {
    const { projectInfo } = this;
    this.ccTypeTitle = await this.commonService.getCostCenterTypeTitle();
    await this.costCenterAccess.lockUnavailableCostcentres(projectInfo);
    const isOfOthers = projectInfo.createdEmployeeId !== (await this.userService.getEmployeeId());
    const isSingle = isOfOthers && !!(await this.timesheetConfigService.getIsServiceSingleProjectView());
    const sections = await Promise.all(
      projectInfo.sections.map(async ({ name, isVariation, costCenters }) => ({
        name,
        isVariation: !!isVariation,
        rows: await Promise.all(
          costCenters.map(async costCenter => ({
            costCenter,
            ...(await this.getMobileStatus(costCenter)),
            isDisabled: isSingle && costCenter.tarVEXId !== this.servicejobCard?.schedule.associatedId,
          })),
        ),
      })),
    );
    this.sections = [...sections.filter(one => !one.isVariation), ...sections.filter(one => one.isVariation)];
  }

  protected openJobCard(costCenter: ProjectCostCenter): Promise<void> {
    return this.once.take('open', () => this.open(costCenter));
  }

  private async open(costCenter: ProjectCostCenter): Promise<void> {
    if (!costCenter.hasEmployeeAccess)
      return this.toastService.presentToast(
        this.translate.instant('This type of cost centre is not assigned to you for working in.'),
      );
    const { projectInfo, tempData, currentDate, servicejobCard: card } = this;
    if (card?.schedule.associatedId === costCenter.tarVEXId) {
      // Goes back to the open card. On a second page, the same card would overwrite what is not saved on the first.
      await this.navController.pop();
      return;
    }
    if (card?.hasEdits && !(await card.save())) return;
    await this.navController.navigateForward(
      this.serviceCards.toCard({ projectInfo, tempData, currentDate, costCenter }),
    );
  }

  private async getMobileStatus({ tarVEXId }: ProjectCostCenter): Promise<{ status?: string; colour?: string }> {
    const read = (isColor: boolean) =>
      this.agendaTSService.filterStatusLogDetails(this.projectInfo, tarVEXId, isColor, this.currentDate);
    return { status: await read(false), colour: await read(true) };
  }
}
