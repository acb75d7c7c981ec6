import { KeyValuePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { Job } from '../../../areas/projects/job';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { fromServer } from '../../../base/store/from-server';
import { BlockTimesComponent } from '../../../components/time-entry/block-times.component';
import { TimeSelectionComponent } from '../../../components/time-entry/time-selection.component';

@Component({
  selector: 'gallery-time-entry',
  templateUrl: './time-entry.component.html',
  imports: [BlockTimesComponent, IonItem, IonLabel, IonList, IonListHeader, KeyValuePipe, TimeSelectionComponent],
  providers: [TimeSelectionUtils],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryTimeEntryComponent {
  readonly job = fromServer(Job, { Id: 57, Name: 'Acme' });
  told: object = {};
  disabled = false;
}
