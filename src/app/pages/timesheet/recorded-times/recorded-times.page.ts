import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RecordedTimesComponent } from '../../../components/recorded-times/recorded-times.component';

@Component({
  selector: 'page-recorded-times',
  template: '<ion-header heading="Recorded times" /><ion-content><recorded-times /></ion-content>',
  imports: [IonContent, PageHeaderComponent, RecordedTimesComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RecordedTimesPage {}
