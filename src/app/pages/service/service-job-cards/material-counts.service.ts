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

  /** Counts up by one, or to the quantity that was typed. */
  addOne(line: MaterialStorageLine, group: MaterialGroup, schedule: Schedule, quantity?: number): void {
    this.jobMaterialsService.addOne(line, quantity, schedule, group);
  }

  async subOne(line: MaterialStorageLine, group: MaterialGroup, schedule: Schedule, event: Event): Promise<void> {
    if (this.jobMaterialsService.subOne(line, schedule, group) === false) await this.explain(event);
  }

  /** Called when the technician leaves the field of a quantity. He may have typed less than was already submitted. */
  async checkTyped({ materialUsed }: MaterialStorageLine, event: Event): Promise<void> {
    const { valueAsNumber } = event.target as HTMLInputElement;
    if (Math.max(roundQuantity(valueAsNumber), 0) < materialUsed) await this.explain(event);
  }

  /** Shows beside the button or field why the quantity can't be less. */
  private explain(event: Event): Promise<void> {
    // A tap on "-" also leaves the field, and both would explain the same.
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
