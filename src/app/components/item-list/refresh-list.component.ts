import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ItemList } from '../../base/server/item-list';

/** The header's button that reads a list from the server again. */
@Component({
  selector: 'refresh-list',
  template: `
    <ion-button [attr.aria-label]="'Refresh' | translate" [disabled]="list.isLoading" (click)="list.refresh()">
      @if (list.isLoading) {
        <ion-spinner slot="icon-only" />
      } @else {
        <ion-icon slot="icon-only" name="refresh" />
      }
    </ion-button>
  `,
  imports: [IonButton, IonIcon, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RefreshListComponent {
  @Input({ required: true }) list!: Pick<ItemList<unknown>, 'isLoading' | 'refresh'>;
}
