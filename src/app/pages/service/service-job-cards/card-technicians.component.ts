import { AsyncPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { Router } from '@angular/router';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { PlantsService } from '../../../areas/company/plants.service';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import {
  ScheduledTechnician,
  TimesheetProjectsAPIService,
} from '../../../areas/projects/timesheet-projects-api.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';
import { UserService } from '../../../base/server/user.service';
import { TableService } from '../../../base/store/table.service';
import { TruncatePipe } from '../../../components/truncate/truncate.pipe';

/** From this length on, the card shows only the beginning of the names. */
const LONG = 150;

/** Who else is on the job that day. Only the server knows at what times. */
@Component({
  selector: 'card-technicians',
  templateUrl: './card-technicians.component.html',
  imports: [AsyncPipe, IonItem, IonLabel, TranslatePipe, TruncatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CardTechniciansComponent implements OnInit {
  private readonly employeesService = inject(TimesheetEmployeesService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  protected readonly network = inject(NetworkService);
  private readonly plantsService = inject(PlantsService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly router = inject(Router);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  @Input({ required: true }) currentDate!: string;

  protected otherTechnicianNames: string[] = [];
  protected isLong = false;
  private otherScheduledTechnicians?: Record<string, ScheduledTechnician[]>;

  async ngOnInit(): Promise<void> {
    const { technicians = [], plants = [] } =
      this.projectInfo.getOtherProjectTechniciansByScheduledDate(this.currentDate) ?? {};
    // The list of scheduled technicians includes the user himself.
    const employeeId = await this.userService.getEmployeeId();
    const others = technicians.filter(id => id !== employeeId);
    const names = [
      ...(await this.getNames(this.employeesService, others)),
      ...(await this.getNames(this.plantsService, plants)),
    ];
    this.otherTechnicianNames = names.sort();
    // Two more for the comma and the space between the names.
    this.isLong = names.reduce((sum, name) => sum + name.length + 2, 0) >= LONG;
  }

  protected async downloadTechnicians(): Promise<void> {
    if (await firstValueFrom(this.network.isOnline$)) {
      const otherTechnicians = (this.otherScheduledTechnicians ??= await this.download());
      if (otherTechnicians) await this.openList({ otherTechnicians, scheduleView: true });
    } else if (this.isLong) await this.openList({ technicianNames: this.otherTechnicianNames, scheduleView: false });
  }

  /** The names with their times. If the server can't be asked, the technician has been told. */
  private async download(): Promise<Record<string, ScheduledTechnician[]> | undefined> {
    const { tarVEXId, companyId } = this.projectInfo;
    await this.loadingService.present({ content: this.translate.instant('Getting technicians on job') });
    try {
      const { projectsAPI, currentDate } = this;
      return (await projectsAPI.downloadScheduledProjectTechnicians(tarVEXId!, companyId!, currentDate)).Technicians;
    } catch {
      return undefined;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private openList(list: object): Promise<boolean> {
    this.navParamsService.navParams = { ...list, page: this.router.url };
    return this.navController.navigateForward('/other-technicians');
  }

  private async getNames(
    table: TableService<{ name: string; tarVEXId: number | null }>,
    ids: number[],
  ): Promise<string[]> {
    if (!ids.length) return [];
    try {
      return (await table.get({ findIn: { tarVEXId: ids } })).map(({ name }) => name);
    } catch (error) {
      this.logService.err(`${table.DB_KEY} can't be read`, error);
      return [];
    }
  }
}
