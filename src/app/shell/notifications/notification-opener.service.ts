import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { AgendaItemTS, AgendaTS } from '../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { STAGE_ARCHIVED, STAGE_INVOICED } from '../../areas/projects/project-stage';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ProjectsService } from '../../areas/sales/project.service';
import { ServiceCardsService } from '../../areas/service/service-cards.service';
import { SCHEDULE_ACTIVITY } from '../../areas/time/schedule';
import { formatDate } from '../../base/basics/dates';
import { failureText } from '../../base/basics/failure-text';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { UserService } from '../../base/server/user.service';
import { AgendaRefreshService } from '../download/agenda-refresh.service';
import { AgendaService } from '../download/agenda.service';
import { AssignedDataService } from '../download/assigned-data.service';
import { SetupDownloadService } from '../download/setup-download.service';
import { Notification, ProjectModule } from './notification';

/** Opens the job, quote or activity that a notification tells of, if it is still in today's agenda. */
@Injectable({ providedIn: 'root' })
export class NotificationOpenerService {
  private readonly agendaRefresh = inject(AgendaRefreshService);
  private readonly agendaService = inject(AgendaService);
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly assignedDataService = inject(AssignedDataService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly projectsService = inject(ProjectsService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  async open(notification: Notification, module: ProjectModule): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    if (module === 'SA') return this.openInSales(notification);
    const agenda = await this.getAgenda(module);
    if (!agenda) return;
    const item = findItem(agenda, notification);
    if (!item) return this.toastService.presentToast(this.translate.instant('This is no longer available'));
    const isActivity = item.scheduleType === SCHEDULE_ACTIVITY;
    const obstacle = isActivity ? undefined : await this.getObstacle(item.project);
    if (obstacle) return this.toastService.presentToast(obstacle);
    await this.userService.enterModule(module);
    if (module === 'TS' || isActivity) return this.openTimes(item, module);
    const costCenterIds = item.associatedId ? [item.associatedId] : item.project.getCostcentersIDs();
    await this.serviceCards.open(item.project, formatDate(), costCenterIds);
  }

  private async openInSales({ data }: Notification): Promise<void> {
    const filters = { tarVEXId: data.projectID!, isQuote: data.project === 'Quote' };
    const { scheduled, assigned } = await this.agendaService.getAgendaItems(
      await this.projectsService.get({ filters }),
    );
    const [projectInfo] = [...scheduled, ...assigned];
    if (!projectInfo)
      return this.toastService.presentToast(
        this.translate.instant('This is not currently available in Quote & Sales. Please refresh your schedule.'),
      );
    await this.userService.enterModule('SA');
    this.projectsService.navParams = { projectInfo };
    await this.navController.navigateForward('/job-quote');
  }

  /** Today's agenda, as the server has it now. */
  private async getAgenda(module: 'SE' | 'TS'): Promise<AgendaTS | undefined> {
    const today = formatDate();
    await this.loadingService.present({ content: this.translate.instant('Updating schedule...') });
    try {
      if (!(await this.downloadModule(module))) return undefined;
      // After a tap on a notification no card is open. The refresh would write nothing while one counts as open.
      this.agendaRefresh.isAnyJobCardOpened = false;
      if (await this.agendaRefresh.updateInTurn(today, true, module === 'TS'))
        return await this.agendaTSService.getAgendaForSelectedDay(today, module, true);
      await this.networkService.showOfflineToast();
    } catch (error) {
      this.logService.err('The schedule of a notification could not be updated', error);
      this.errors.tell(failureText(error));
    } finally {
      await this.loadingService.dismiss();
    }
    return undefined;
  }

  /** Downloads the module if the device doesn't hold it yet. */
  private async downloadModule(module: 'SE' | 'TS'): Promise<boolean> {
    const isTimesheet = module === 'TS';
    const downloaded = await this.setupDownloadService.get();
    if (downloaded?.[isTimesheet ? 'isTimesheetDownloaded' : 'isServiceDownloaded']) return true;
    const download = this.assignedDataService.downloadAssignedData(false, isTimesheet ? 'Timesheet' : 'Service');
    return download.then(
      () => true,
      () => false,
    );
  }

  private async openTimes(item: AgendaItemTS, moduleName: 'SE' | 'TS'): Promise<void> {
    const { project: projectInfo, schedule = null, scheduleBlockId = null } = item;
    const today = formatDate();
    this.navParamsService.navParams =
      moduleName === 'SE'
        ? { schedule, currentDate: today, moduleName }
        : { projectInfo, scheduleBlockId, schedule, agendaDate: today, currentDate: today, moduleName };
    await this.navController.navigateForward('/project-times');
  }

  /**
   * The text that says why a job or quote can't be opened. Undefined if the company's settings and the technician's
   * rights allow it.
   */
  private async getObstacle(project: ProjectTS): Promise<string | undefined> {
    const config = this.timesheetConfigService;
    const companyId = await this.userService.getDefaultCompanyID();
    const isReadOnly = await this.agendaTSService.isReadOnly(project);
    if (project.isQuote) {
      const isAllowed = !!(await config.getIsAllowEditingArchivedQuotes(companyId)) && !isReadOnly;
      return project.isAllowEditQuotes(isAllowed)
        ? this.translate.instant("This quote is archived and can't be opened")
        : undefined;
    }
    const { stage } = project;
    const isArchived = project.isArchived(!!(await config.getIsRestrictArchivedByCompanyId(companyId)));
    const isInvoiced = project.isInvoiced(!!(await config.getIsRestrictInvoicedByCompanyId(companyId)));
    if (isArchived || (isReadOnly && stage === STAGE_ARCHIVED))
      return this.translate.instant("This job is archived and can't be opened");
    if (isInvoiced || (isReadOnly && stage === STAGE_INVOICED))
      return this.translate.instant("This job is fully invoiced and can't be opened");
    return undefined;
  }
}

/** The item that a notification tells of. The id alone isn't enough: a job, a quote and an activity may share one. */
function findItem({ scheduled, assigned }: AgendaTS, { type, data }: Notification): AgendaItemTS | undefined {
  const { project, projectID, scheduledDepartmentID, scheduleID } = data;
  if (project === 'Activity')
    return scheduled.find(
      ({ scheduleType, associatedId, schedule }) =>
        scheduleType === SCHEDULE_ACTIVITY && [associatedId, schedule?.tarVEXId].includes(scheduleID),
    );
  const isIts = (item: AgendaItemTS) => item.tarVEXId === projectID && item.project.isQuote === (project === 'Quote');
  if (type === 'ProjectAssigned') return assigned.find(isIts);
  return scheduled.find(
    item =>
      isIts(item) &&
      item.associatedId === scheduledDepartmentID &&
      !!item.project.getCostCenterById(scheduledDepartmentID),
  );
}
