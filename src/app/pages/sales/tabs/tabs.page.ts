import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { TranslatePipe } from '@ngx-translate/core';
import { LogService } from '../../../base/basics/log.service';
import { UserService } from '../../../base/server/user.service';
import { TabsComponent } from '../../../components/tabs/tabs.component';

@Component({
  selector: 'page-tabs',
  templateUrl: './tabs.page.html',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TabsPage {
  constructor() {
    const logService = inject(LogService);
    inject(UserService)
      .setCurrentModule('SA')
      .catch(error => logService.err('The module could not be changed', error));
  }
}
