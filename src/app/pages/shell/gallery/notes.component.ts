import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonList, IonListHeader } from '@ionic/angular';

@Component({
  selector: 'gallery-notes',
  templateUrl: './notes.component.html',
  imports: [IonList, IonListHeader],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryNotesComponent {}
