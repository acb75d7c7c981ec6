import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { ContractChoice } from './contract-choice';

/** The row of a list with the contract that the page has chosen. */
@Component({
  selector: 'asset-contract',
  template: `
    <ion-item>
      <ion-label class="ion-text-wrap">
        <p>{{ 'Customer Contract' | translate }}</p>
        {{
          choice.contract.name || ((choice.isLoading ? 'Downloading customer contracts' : 'Not Selected') | translate)
        }}
      </ion-label>
      @if (isEditable) {
        <ion-button slot="end" size="default" fill="outline" appPreventDoubleClick (throttledClick)="choice.choose()">
          {{ 'Choose' | translate }}
        </ion-button>
      }
    </ion-item>
  `,
  styles: ':host { display: contents }',
  imports: [IonButton, IonItem, IonLabel, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetContractComponent {
  protected readonly choice = inject(ContractChoice);

  @Input() isEditable = false;
}
