import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SearchItems } from '../../areas/sales/search-items';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';

/** The header's button that adds what is ticked to the option. */
@Component({
  selector: 'price-book-add',
  template: `
    <ion-button fill="solid" [disabled]="!searchItems.isOkToAdd()" (click)="addItems()">
      {{ 'Add' | translate }}
    </ion-button>
  `,
  styles: ':host { display: contents }',
  imports: [IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PriceBookAddComponent {
  private readonly logService = inject(LogService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) searchItems!: SearchItems;

  protected addItems(): void {
    const isOne = this.searchItems.checkedItemsIds.length === 1;
    const text = this.translate.instant(isOne ? 'Item has been added' : 'Items have been added');
    // The images of the items are downloaded first. If the app ends meanwhile, nothing was added.
    this.searchItems.addItems().then(
      () => this.toastService.presentToast(text, new ToastOptions(false, 'bottom')),
      error => this.logService.err('The ticked items were not added.', error),
    );
  }
}
