import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Schedule } from '../../../areas/time/schedule';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RecordedTimesComponent } from '../../../components/recorded-times/recorded-times.component';

/** The times of a card as a page of their own. */
@Component({
  selector: 'page-recorded-times',
  template: `
    <ion-header heading="Recorded times" />
    <ion-content>
      <recorded-times [projectInfo]="projectInfo" [schedule]="schedule" [isDisplayDuration]="true" />
    </ion-content>
  `,
  imports: [IonContent, PageHeaderComponent, RecordedTimesComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RecordedTimesPage {
  private readonly navParamsService = inject(NavParamsService);

  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  protected readonly schedule = this.navParamsService.get<Schedule>('schedule');
}
