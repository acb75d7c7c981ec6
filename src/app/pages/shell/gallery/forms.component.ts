import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem, IonLabel, IonList, IonListHeader, IonTextarea } from '@ionic/angular';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';

@Component({
  selector: 'gallery-forms',
  templateUrl: './forms.component.html',
  imports: [DatepickerButtonComponent, IonItem, IonLabel, IonList, IonListHeader, IonTextarea],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryFormsComponent {
  date: string | null = '03 Mar 2030';
}
