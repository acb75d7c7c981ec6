import { JsonPipe, KeyValuePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { Job } from '../../../areas/projects/job';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { fromServer } from '../../../base/store/from-server';
import { CostCentreSelectionService } from '../../../components/cost-centre-selection/cost-centre-selection.service';
import { SplitBarComponent } from '../../../components/split-bar/split-bar.component';
import { TechnicianSelectionService } from '../../../components/technician-selection/technician-selection.service';
import { SplitTimeService } from '../../timesheet/project-times/split-time/split-time.service';

const SETUP = { 101: 'Plumbing maintenance', 102: 'Hot water', 103: 'Drainage and stormwater of the lower basement' };
const DAY = '2030-03-05';

/** The windows for cost centres and technicians of recorded time. Their lists are those of whoever is logged in. */
@Component({
  selector: 'gallery-time-dialogs',
  templateUrl: './time-dialogs.component.html',
  styles: 'time-splitcostcentres { height: 360px; margin: 16px 120px; }',
  imports: [IonItem, IonLabel, IonList, IonListHeader, JsonPipe, KeyValuePipe, SplitBarComponent],
  providers: [ProjectTimes, TimeSelectionUtils],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryTimeDialogsComponent {
  private readonly costCentreSelection = inject(CostCentreSelectionService);
  private readonly splitTimeService = inject(SplitTimeService);
  private readonly technicianSelection = inject(TechnicianSelectionService);
  private readonly times = inject(ProjectTimes);

  readonly entries = [1, 2, 3].map(costCenterId => ({ costCenterId }));
  readonly block = fromServer(ScheduleBlock, {
    StartTime: `${DAY} 08:00`,
    EndTime: `${DAY} 10:00`,
    Hours: 2,
    LabourTypeId: 5,
    LabourTypeName: 'Normal time',
  });
  private readonly job = fromServer(Job, {
    Id: 57,
    CompanyId: 0,
    Sections: [false, true].map((IsSectionVariational, at) => ({
      SectionName: IsSectionVariational ? 'Extra work' : 'Main',
      IsSectionVariational,
      Departments: Object.fromEntries(
        Object.entries(SETUP).map(([id, DepartmentName]) => [
          Number(id) * 10 + at,
          { DepartmentID: Number(id), DepartmentName, IsOptional: id === '102' },
        ]),
      ),
    })),
  });

  told: unknown;

  readonly dialogs: Record<string, () => Promise<unknown>> = {
    'Cost centres': () => this.costCentreSelection.select(this.job, this.block),
    'Cost centre of the setup': () =>
      this.costCentreSelection.selectSetupCostCentre(
        Object.entries(SETUP).map(([Id, Name]) => fromServer(SetupCostCenter, { Id: Number(Id), Name })),
        102,
      ),
    Technicians: () => this.technicianSelection.select({ companyId: 0, employeesSelected: [22] }),
    'One technician': () => this.technicianSelection.pickOne(0, 103),
    'Split time': () => this.split(),
  };

  async open(dialog: () => Promise<unknown>): Promise<void> {
    this.told = await dialog();
  }

  private async split(): Promise<unknown> {
    await this.times.open({ projectInfo: this.job, currentDate: DAY });
    this.block.associatedId = 1010;
    return (await this.splitTimeService.split(this.times, this.block, async () => {}))?.costCenters;
  }
}
