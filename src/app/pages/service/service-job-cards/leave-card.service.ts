import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { TranslateService } from '@ngx-translate/core';
import { OpenCard } from '../../../areas/service/open-card';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { Once } from '../../../base/basics/once';

/** Asks the technician what to do with the edits of a card that he is about to leave. */
@Injectable({ providedIn: 'root' })
export class LeaveCardService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly loadingService = inject(LoadingService);
  private readonly openCards = inject(OpenCardsService);
  private readonly translate = inject(TranslateService);

  private readonly once = new Once();

  /** Whether the card can be left now. */
  ask(card: OpenCard): Promise<boolean> {
    return this.once.take('ask', async () => {
      const sheet = await this.actionSheetController.create({
        mode: 'md',
        cssClass: 'warning',
        header: this.translate.instant(
          card.projectInfo.isQuote ? 'You have made changes to this quote.' : 'You have made changes to this job.',
        ),
        subHeader: this.translate.instant('Do you want to:'),
        buttons: [
          { text: this.translate.instant('Save and submit changes?'), role: 'save' },
          { text: this.translate.instant('Discard changes?'), role: 'discard' },
          { text: this.translate.instant('Cancel'), role: 'cancel' },
        ],
      });
      await sheet.present();
      const { role } = await sheet.onDidDismiss();
      if (role === 'save') return this.save(card);
      if (role !== 'discard') return false;
      await this.openCards.discard(card);
      return true;
    });
  }

  private async save(card: OpenCard): Promise<boolean> {
    await this.loadingService.present({ content: this.translate.instant('Sending to tarVEX...') });
    try {
      return await card.save();
    } finally {
      await this.loadingService.dismiss();
    }
  }
}
