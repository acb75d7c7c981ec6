import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { UserService } from '../../../services/server/user.service';
import { LogService } from '../../../services/shell/log.service';

@Component({
  selector: 'page-timesheet-tabs',
  templateUrl: './timesheet-tabs.page.html',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimesheetTabsPage {
  constructor() {
    const logService = inject(LogService);
    inject(UserService)
      .update({ currentModule: 'TS' })
      .catch(error => logService.err('The module could not be changed', error));
  }
}
