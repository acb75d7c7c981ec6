import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

/** Takes the place of rows that could not be loaded from the server. */
@Component({
  selector: 'load-failure',
  template: `
    <ion-list inset class="warning">
      <ion-item>
        <ion-icon slot="start" name="warning" aria-hidden="true" />
        <ion-label class="ion-text-wrap">{{ text }}</ion-label>
        <ion-button slot="end" fill="clear" (click)="again.emit()">{{ 'Try again' | translate }}</ion-button>
      </ion-item>
    </ion-list>
  `,
  imports: [IonButton, IonIcon, IonItem, IonLabel, IonList, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LoadFailureComponent {
  /** What could not be loaded, as a translated text. */
  @Input({ required: true }) text = '';

  @Output() readonly again = new EventEmitter<void>();
}
