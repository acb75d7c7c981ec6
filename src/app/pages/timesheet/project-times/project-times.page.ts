import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

@Component({
  selector: 'page-project-times',
  template: '<app-page-header title="Times" /><ion-content />',
  imports: [IonContent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ProjectTimesPage {}
