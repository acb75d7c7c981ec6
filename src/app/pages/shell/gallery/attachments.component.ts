import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonList, IonListHeader } from '@ionic/angular';

@Component({
  selector: 'gallery-attachments',
  templateUrl: './attachments.component.html',
  imports: [IonList, IonListHeader],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryAttachmentsComponent {}
