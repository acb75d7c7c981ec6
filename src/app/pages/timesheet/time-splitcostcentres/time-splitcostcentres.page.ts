import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SplitBarComponent } from '../../../components/split-bar/split-bar.component';

/** The page on which a block of time is divided among its cost centres. */
@Component({
  selector: 'page-time-splitcostcentres',
  template: `
    <ion-header heading="Split time" />
    <ion-content class="ion-padding">
      <time-splitcostcentres
        [scheduleBlock]="block"
        [CostCentres]="block.costCenters ?? []"
        [totalHours]="block.hours ?? 0"
        [companyId]="projectInfo.companyId"
      />
    </ion-content>
  `,
  styles: 'time-splitcostcentres { height: 100%; }',
  imports: [IonContent, PageHeaderComponent, SplitBarComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeSplitcostcentresPage {
  private readonly navParamsService = inject(NavParamsService);

  protected readonly block = this.navParamsService.get<ScheduleBlock>('scheduleBlock');
  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
}
