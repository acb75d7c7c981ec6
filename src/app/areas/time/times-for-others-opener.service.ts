import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { NetworkService } from '../../base/device/network.service';
import { ProjectTS } from '../projects/project-ts';
import { Schedule } from './schedule';

/** Opens "Edit times", which shows the time that others have on a cost centre. Only the server knows that time. */
@Injectable({ providedIn: 'root' })
export class TimesForOthersOpenerService {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);

  async open(projectInfo: ProjectTS, schedule: Schedule): Promise<boolean> {
    if (!(await this.networkService.ensureOnline())) return false;
    this.navParamsService.navParams = { projectInfo, scheduleDate: schedule.date, schedule };
    // Each cost centre and day has an address of its own. With the same address, the second of two pages would not
    // show.
    await this.navController.navigateForward(`/times-for-others/${schedule.associatedId}-${schedule.date}`);
    return true;
  }
}
