import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertOptions, AlertService } from '../../base/basics/alert.service';

/** Asks the technician whether a block of time may be discarded. */
@Injectable({ providedIn: 'root' })
export class DiscardQuestionService {
  private readonly alertService = inject(AlertService);
  private readonly translate = inject(TranslateService);

  ask(): Promise<boolean> {
    const options: AlertOptions = {
      type: 'discard',
      title: this.translate.instant('Discard this time block'),
      message: this.translate.instant('Do you no longer want this time block?'),
      proceedText: this.translate.instant('Discard'),
    };
    return this.alertService.confirm(options, true);
  }
}
