import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DayTime, DayTimesService } from '../../../areas/agenda/day-times.service';
import { DiscardQuestionService } from '../../../areas/time/discard-question.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';

/** Asks before it discards a block. */
@Injectable({ providedIn: 'root' })
export class DiscardTimeService {
  private readonly dayTimesService = inject(DayTimesService);
  private readonly logService = inject(LogService);
  private readonly question = inject(DiscardQuestionService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  async onConfirmDiscard(time: DayTime, onDiscarded: () => void): Promise<void> {
    if ((await this.question.ask()) && (await this.discard(time))) onDiscarded();
  }

  private async discard(time: DayTime): Promise<boolean> {
    try {
      await this.dayTimesService.discard(time);
      return true;
    } catch (error) {
      this.logService.err('A time block could not be discarded', error);
      const text = this.translate.instant('This device could not save your times. Please try again.');
      await this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      return false;
    }
  }
}
