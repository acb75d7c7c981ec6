import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { TranslatePipe } from '@ngx-translate/core';
import { CostCentreState, ObservableService } from '../../../base/basics/observable.service';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { TabsComponent } from '../../../components/tabs/tabs.component';
import { OpenCostCentreService } from '../cost-centre-items/open-cost-centre.service';

/**
 * The tabs with a cost centre and with the materials and labour that can be added to it. The server must know the cost
 * centre before anything is added.
 */
@Component({
  selector: 'page-cost-centre-tabs',
  templateUrl: './cost-centre-tabs.page.html',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  providers: [FormatCurrencyPipe, OpenCostCentreService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreItemTabsPage {
  private readonly observableService = inject(ObservableService);

  protected ccPageData: CostCentreState = {
    isEditedCostCentre: false,
    isNewCostCentre: false,
    isDoneBtnEnabled: false,
  };

  constructor() {
    this.observableService.ccPageDataSubscriber
      .pipe(takeUntilDestroyed())
      .subscribe(state => (this.ccPageData = state));
  }

  /**
   * Opens the tab with materials and labour. A new or changed cost centre is first saved by its own page, which then
   * opens that tab.
   */
  protected openMaterials(tap: Event): void {
    const { isEditedCostCentre, isNewCostCentre } = this.ccPageData;
    if (!isEditedCostCentre && !isNewCostCentre) return;
    tap.stopPropagation();
    this.observableService.clickCCDoneBtn({ isFromTabsModule: true, navigateTo: '/cost-centre-tabs/materials' });
  }
}
