import { Injectable, inject } from '@angular/core';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslateService } from '@ngx-translate/core';
import { JobMaterialsService } from '../../../areas/stock/job-materials.service';
import { MaterialGroup, MaterialStorageLine } from '../../../areas/stock/material-lines';
import { Schedule } from '../../../areas/time/schedule';
import { UsedNoticeComponent } from './used-notice.component';

/** Counts what was used, on the card and in the window of a material. */
@Injectable({ providedIn: 'root' })
export class MaterialCountsService {
  private readonly jobMaterialsService = inject(JobMaterialsService);
  private readonly popoverController = inject(PopoverController);
  private readonly translate = inject(TranslateService);

  /** Without a quantity, one more. */
  addOne(line: MaterialStorageLine, group: MaterialGroup, schedule: Schedule, quantity?: number): void {
    this.jobMaterialsService.addOne(line, quantity, schedule, group);
  }

  /** Says beside the button why it can't be less. */
  async subOne(line: MaterialStorageLine, group: MaterialGroup, schedule: Schedule, event: Event): Promise<void> {
    if (this.jobMaterialsService.subOne(line, schedule, group) !== false) return;
    const notice = await this.popoverController.create({
      component: UsedNoticeComponent,
      event,
      showBackdrop: false,
      htmlAttributes: { role: 'dialog', 'aria-label': this.translate.instant('Materials') },
    });
    await notice.present();
  }
}
