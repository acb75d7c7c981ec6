import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';

/** Leads through a list that is too long for one page. */
@Component({
  selector: 'asset-pages',
  template: `
    <ion-button
      fill="clear"
      [attr.aria-label]="'Previous page' | translate"
      [disabled]="page <= 1"
      (click)="chosen.emit(page - 1)"
    >
      <ion-icon slot="icon-only" name="chevron-back" />
    </ion-button>
    <ion-button fill="clear" (click)="choosePage()">
      {{ 'Page {{page}} of {{pages}}' | translate: { page, pages } }}
    </ion-button>
    <ion-button
      fill="clear"
      [attr.aria-label]="'Next page' | translate"
      [disabled]="page >= pages"
      (click)="chosen.emit(page + 1)"
    >
      <ion-icon slot="icon-only" name="chevron-forward" />
    </ion-button>
  `,
  styles: `
    :host {
      position: sticky;
      z-index: 1;
      top: -1px;
      display: flex;
      justify-content: center;
      background: var(--app-ground);
    }

    ion-button {
      margin: 0;
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
  host: { '[style.visibility]': "pages ? null : 'hidden'" },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetPagesComponent {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly translate = inject(TranslateService);

  @Input() page = 1;
  /** How many pages there are. While this is 0, the buttons are invisible but keep their place. */
  @Input() pages = 0;
  @Output() readonly chosen = new EventEmitter<number>();

  protected async choosePage(): Promise<void> {
    const sheet = await this.actionSheetController.create({
      header: this.translate.instant('Choose page:'),
      buttons: [
        ...Array.from({ length: this.pages }, (_, index) => ({
          text: this.translate.instant('Page {{page}}', { page: index + 1 }),
          icon: 'arrow-forward',
          handler: () => this.chosen.emit(index + 1),
        })),
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
  }
}
