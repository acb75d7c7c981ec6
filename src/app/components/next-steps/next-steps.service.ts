import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { BACK_BUTTON_LOCK } from '../../base/basics/back-button';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { translatable } from '../../base/basics/translatable';

export const RETRY = translatable('Try again');
/** With this step, the technician stays on the page. */
export const CANCEL = translatable('Cancel');

/** Says whether something could be sent, such as a quote or an e-mail, and asks the technician what to do next. */
@Injectable({ providedIn: 'root' })
export class NextStepsService {
  private readonly controller = inject(ActionSheetController);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);

  /**
   * Shows a sheet with the steps, under a header that says what has happened. Gives the step that is picked. Nothing
   * else closes the sheet.
   */
  async ask<Step extends string>(
    header: string,
    steps: readonly Step[],
    cssClass: 'success' | 'warning',
  ): Promise<Step | undefined> {
    const sheet = await this.controller.create({
      mode: 'md',
      cssClass,
      header,
      subHeader: this.translate.instant('What would you like to do next?'),
      backdropDismiss: false,
      buttons: steps.map(data => ({ icon: 'chevron-forward', text: this.translate.instant(data), data })),
    });
    const backButton = this.platform.backButton.subscribeWithPriority(BACK_BUTTON_LOCK, () => {});
    await sheet.present();
    const { data } = await sheet.onDidDismiss<Step>();
    backButton.unsubscribe();
    return data;
  }

  /** Shows a failure, and gives whether the technician wants to try again. */
  async askToRetry(failure: string): Promise<boolean> {
    return (await this.ask(failure, [RETRY, CANCEL], 'warning')) === RETRY;
  }

  /** Leads to the page from which the sale was begun, or else to the agenda of Sales. */
  async openSchedule(): Promise<void> {
    const { navParams } = this.navParamsService;
    const page = (navParams['returnPage'] as string | null) || '/tabs/agenda';
    this.navParamsService.reset('returnPage');
    await this.navController.navigateRoot(page);
  }
}
