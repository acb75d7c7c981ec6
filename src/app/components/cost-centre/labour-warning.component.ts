import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Warns that the billed hours differ from the hours worked. What can be done about it goes between the tags. */
@Component({
  selector: 'labour-warning',
  template: `
    <div>
      <ion-icon name="warning" aria-hidden="true" />
      <span>
        <strong>{{ 'Billed labour' | translate }}</strong>
        {{ 'does not match' | translate }}
        <strong>{{ 'hours worked' | translate }}</strong>.
        <ng-content />
      </span>
    </div>
  `,
  styleUrl: '../warning-box.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabourWarningComponent {}
