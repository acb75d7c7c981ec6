import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewDidEnter } from '@ionic/angular';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { UserService } from '../../../base/server/user.service';
import { TabsComponent } from '../../../components/tabs/tabs.component';

@Component({
  selector: 'page-service-tabs',
  templateUrl: './service-tabs.page.html',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceTabsPage implements ViewDidEnter {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);

  constructor() {
    const logService = inject(LogService);
    inject(UserService)
      .setCurrentModule('SE')
      .catch(error => logService.err('The module could not be changed', error));
  }

  /** Opens the page that another one has asked for, so that the agenda lies beneath it. */
  async ionViewDidEnter(): Promise<void> {
    const address = this.navParamsService.navParams['navToOtherPage'] as string | null | undefined;
    if (!address) return;
    this.navParamsService.reset('navToOtherPage');
    await this.navController.navigateForward(address);
  }
}
