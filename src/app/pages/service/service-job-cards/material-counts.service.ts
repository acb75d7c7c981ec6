import { Injectable, inject } from '@angular/core';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslateService } from '@ngx-translate/core';
import { JobMaterialsService } from '../../../areas/stock/job-materials.service';
import { MaterialGroup, MaterialStorageLine, roundQuantity } from '../../../areas/stock/material-lines';
import { Schedule } from '../../../areas/time/schedule';
import { Once } from '../../../base/basics/once';
import { UsedNoticeComponent } from './used-notice.component';

/** Counts what was used, on the card and in the window of a material. */
@Injectable({ providedIn: 'root' })
export class MaterialCountsService {
  private readonly jobMaterialsService = inject(JobMaterialsService);
  private readonly popoverController = inject(PopoverController);
  private readonly translate = inject(TranslateService);

  private readonly once = new Once();

  /** Without a quantity, one more. */
  addOne(line: MaterialStorageLine, group: MaterialGroup, schedule: Schedule, quantity?: number): void {
    this.jobMaterialsService.addOne(line, quantity, schedule, group);
  }

  async subOne(line: MaterialStorageLine, group: MaterialGroup, schedule: Schedule, event: Event): Promise<void> {
    if (this.jobMaterialsService.subOne(line, schedule, group) === false) await this.explain(event);
  }

  /** For the field that is left: what was typed there may be less than what is submitted. */
  async checkTyped({ materialUsed }: MaterialStorageLine, event: Event): Promise<void> {
    const { valueAsNumber } = event.target as HTMLInputElement;
    if (Math.max(roundQuantity(valueAsNumber), 0) < materialUsed) await this.explain(event);
  }

  /** Says beside the button or field why it can't be less. */
  private explain(event: Event): Promise<void> {
    // Who goes on to "-" leaves the field with that.
    return this.once.take('explain', async () => {
      const notice = await this.popoverController.create({
        component: UsedNoticeComponent,
        event,
        showBackdrop: false,
        htmlAttributes: { role: 'dialog', 'aria-label': this.translate.instant('Materials') },
      });
      await notice.present();
    });
  }
}
