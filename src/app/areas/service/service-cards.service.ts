import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { ProjectTS } from '../projects/project-ts';

/** Opens jobs and quotes in Service. */
@Injectable({ providedIn: 'root' })
export class ServiceCardsService {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** The card of a single cost centre, or the overview where there is a choice. */
  async open(project: ProjectTS, currentDate: string | undefined, costCenterIds: number[]): Promise<void> {
    const [id, ...others] = costCenterIds;
    if (!id) return this.toastService.presentToast(this.translate.instant('There is no available cost centre.'));
    const kind = project.isQuote ? 'quote' : 'job';
    if (others.length) {
      this.navParamsService.navParams = { project, currentDate };
      await this.navController.navigateForward(`/service-${kind}-overview`);
    } else {
      const costCenter = project.getCostCenterById(id);
      this.navParamsService.navParams = { projectInfo: project, currentDate, costCenter };
      await this.navController.navigateForward(`/service-${kind}-cards/${id}`);
    }
  }
}
