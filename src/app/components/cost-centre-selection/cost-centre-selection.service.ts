import { Injectable, inject } from '@angular/core';
import type { PopoverOptions } from '@ionic/angular';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslateService } from '@ngx-translate/core';
import { SetupCostCenter } from '../../areas/company/setup-cost-center';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { WindowService } from '../../base/basics/window.service';
import { CostCentreSelectionPage } from './cost-centre-selection.page';
import { SetupCostCentreSelectionComponent } from './setup-cost-centre-selection.component';

@Injectable({ providedIn: 'root' })
export class CostCentreSelectionService {
  private readonly popoverController = inject(PopoverController);
  private readonly translate = inject(TranslateService);
  private readonly windowService = inject(WindowService);

  /** Lets the technician choose the cost centres of a block. Gives their ids in the order of the choice, if any. */
  select(project: ProjectTS, block: ScheduleBlock): Promise<number[] | undefined> {
    return this.windowService.open(CostCentreSelectionPage, { project, block });
  }

  /**
   * Lets the user choose one of the cost centres that the company has set up, and gives its id. A new choice is also
   * published as `EVENT_ESTIMATE_COSTCENTER_CHANGE`.
   */
  async selectSetupCostCentre(
    setupCostCenters: SetupCostCenter[],
    selected?: number | null,
    options: Pick<PopoverOptions, 'event' | 'backdropDismiss'> = {},
  ): Promise<number | undefined> {
    const popover = await this.popoverController.create({
      ...options,
      component: SetupCostCentreSelectionComponent,
      componentProps: { setupCostCenters, selected },
      htmlAttributes: { role: 'dialog', 'aria-label': this.translate.instant('Select cost centre') },
    });
    await popover.present();
    return (await popover.onWillDismiss<number>()).data;
  }
}
