import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../base/basics/alert.service';
import { EventService } from '../../base/basics/event.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { SideMenuService } from './side-menu.service';

/** Downloads all service data again, from the side menu. */
@Injectable({ providedIn: 'root' })
export class ServiceRefreshService {
  private readonly alertService = inject(AlertService);
  private readonly translate = inject(TranslateService);
  private readonly eventService = inject(EventService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly apiMessages = inject(ApiMessageDbService);
  private readonly navController = inject(NavController);
  private readonly router = inject(Router);
  private readonly sideMenu = inject(SideMenuService);

  /** Downloads all service data again. If work still waits to be sent, the technician must confirm that first. */
  async confirmRefresh(): Promise<void> {
    const unsent = await this.apiMessages.getTimesheetPendingMessages();
    if (!unsent.length) return this.refresh();

    await this.alertService.present({
      type: 'discard',
      title: this.translate.instant('Warning!'),
      message: this.translate.instant(
        'Data submission is in progress, performing a full refresh may result in data loss. Are you sure you want to refresh all service data?',
      ),
      proceedText: this.translate.instant('Yes'),
      proceedHandler: () => this.refresh(),
    });
  }

  /** Makes the service agenda refresh everything: at once if it is open, otherwise as soon as it opens. */
  private async refresh(): Promise<void> {
    const refresherData = { refresher: undefined, refresh: true, callModule: 'Service' };
    await this.sideMenu.close();
    if (this.router.url.startsWith('/service-tabs')) {
      this.eventService.publish('EVENT_SERVICE_PULL_DOWN_REFRESH', refresherData);
    } else {
      this.navParamsService.navParams = { refreshRequired: true, refresherData };
      await this.navController.navigateRoot('/service-tabs');
    }
  }
}
