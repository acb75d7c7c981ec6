import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonList, IonListHeader } from '@ionic/angular';

@Component({
  selector: 'gallery-people',
  templateUrl: './people.component.html',
  imports: [IonList, IonListHeader],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeopleComponent {}
