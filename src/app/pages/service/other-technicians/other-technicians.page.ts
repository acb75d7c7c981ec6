import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { ScheduledTechnician } from '../../../areas/projects/timesheet-projects-api.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { UserService } from '../../../base/server/user.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

interface Technician {
  name: string;
  entries: { times: string; work: string }[];
}

/** Who else is on the open job that day, with the times or by names alone. */
@Component({
  selector: 'other-technicians',
  template: `
    <ion-header heading="Technicians on this job" />
    <ion-content>
      <ion-list inset>
        @for (technician of technicians; track $index) {
          <ion-item>
            <ion-label class="ion-text-wrap">
              <h2>{{ technician.name }}</h2>
              @for (entry of technician.entries; track $index) {
                <p>
                  <strong>{{ entry.times }}</strong> {{ entry.work }}
                </p>
              }
            </ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
  imports: [IonContent, IonItem, IonLabel, IonList, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OtherTechniciansPage implements OnInit {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly employeesService = inject(TimesheetEmployeesService);
  private readonly userService = inject(UserService);

  private readonly navParams = { ...inject(NavParamsService).navParams };

  protected technicians: Technician[] = [];

  async ngOnInit(): Promise<void> {
    const { scheduleView, otherTechnicians, technicianNames } = this.navParams;
    this.technicians = scheduleView
      ? await this.getScheduled(otherTechnicians as Record<string, ScheduledTechnician[]>)
      : [...(technicianNames as string[])].sort().map(name => ({ name, entries: [] }));
  }

  /** Each key consists of a name, a hyphen and the employee's id. */
  private async getScheduled(technicians: Record<string, ScheduledTechnician[]>): Promise<Technician[]> {
    const format = await this.userService.getTimeFormat();
    const employees = await this.employeesService.get();
    const timeOf = (time: string) => this.dateTimeService.formatTime(time, format);
    return Object.entries(technicians).map(([key, entries]) => {
      const end = key.lastIndexOf('-');
      const employee = employees.find(({ tarVEXId }) => tarVEXId === Number(key.slice(end + 1)));
      return {
        name: employee?.name ?? key.slice(0, Math.max(end, 0)),
        entries: entries.map(({ startTime, endTime, sectionName, costCenterName }) => ({
          times: `${timeOf(startTime)} - ${timeOf(endTime)}`,
          work: [sectionName, costCenterName].filter(Boolean).join(' / '),
        })),
      };
    });
  }
}
