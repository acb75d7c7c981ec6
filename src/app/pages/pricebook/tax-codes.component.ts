import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

export type TaxKind = 'Material' | 'Labour';

/** The taxes on a project or cost centre. A tap on one asks the page to change it. */
@Component({
  selector: 'tax-codes',
  template: `
    <div>
      <ion-list inset>
        <ion-item button [detail]="false" (click)="edit.emit('Material')">
          <ion-label class="ion-text-wrap">
            <p>{{ 'Material tax' | translate }}</p>
            {{ material }}
          </ion-label>
          <ion-icon slot="end" name="pencil" [attr.aria-label]="'Edit' | translate" />
        </ion-item>
      </ion-list>
    </div>
    @if (isUSBuild) {
      <div>
        <ion-list inset>
          <ion-item button [detail]="false" (click)="edit.emit('Labour')">
            <ion-label class="ion-text-wrap">
              <p>{{ 'Labour tax' | translate }}</p>
              {{ labour }}
            </ion-label>
            <ion-icon slot="end" name="pencil" [attr.aria-label]="'Edit' | translate" />
          </ion-item>
        </ion-list>
      </div>
    }
  `,
  host: { class: 'columns' },
  imports: [IonIcon, IonItem, IonLabel, IonList, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaxCodesComponent {
  @Input({ required: true }) material = '';
  @Input({ required: true }) labour = '';
  /** Whether the company is in the US, where labour has a tax of its own. Elsewhere one tax applies to both. */
  @Input({ required: true }) isUSBuild = false;

  @Output() readonly edit = new EventEmitter<TaxKind>();
}
