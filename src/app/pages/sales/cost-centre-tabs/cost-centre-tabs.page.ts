import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { TranslatePipe } from '@ngx-translate/core';
import { TabsComponent } from '../../../components/tabs/tabs.component';

@Component({
  selector: 'page-cost-centre-tabs',
  templateUrl: './cost-centre-tabs.page.html',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreItemTabsPage {}
