import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { LocationOverviewComponent } from '../../../components/location-overview/location-overview.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-location',
  template: '<ion-header heading="Location" /><ion-content><location-overview [projectInfo]="project" /></ion-content>',
  imports: [IonContent, LocationOverviewComponent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LocationOverviewPage {
  protected readonly project = inject(NavParamsService).get<ProjectTS>('projectInfo');
}
