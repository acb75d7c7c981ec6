import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectsService } from '../../../areas/sales/project.service';
import { EventService } from '../../../base/basics/event.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { TabsComponent } from '../../../components/tabs/tabs.component';

/** An option of a quote or job, or a cost centre of a service job, beside what can be added to it. */
@Component({
  selector: 'page-estimates-pricebook-tabs',
  templateUrl: './estimates-pricebook-tabs.page.html',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EstimatesPricebookTabsPage {
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /**
   * The parameters for both tabs. The second tab opens later, when other pages may have replaced them in
   * `ProjectsService`.
   */
  readonly params = inject(ProjectsService).navParams;

  private isEstimateDataValid = true;

  constructor() {
    const { events } = inject(EventService);
    events.EVENT_ESTIMATE_VALID_DATA.pipe(takeUntilDestroyed()).subscribe(() => (this.isEstimateDataValid = true));
    events.EVENT_ESTIMATE_INVALID_DATA.pipe(takeUntilDestroyed()).subscribe(() => (this.isEstimateDataValid = false));
    events.EVENT_ESTIMATE_INVALID_DATA_MESSAGE.pipe(takeUntilDestroyed()).subscribe(() =>
      this.showInvalidDataMessage(),
    );
  }

  private showInvalidDataMessage(): void {
    const required = this.translate.instant('Please ensure that all required data has been provided.');
    const text = this.isEstimateDataValid
      ? required
      : `${this.translate.instant('Option has been modified.')} ${required}`;
    void this.toastService.presentToast(text, new ToastOptions(false, 'bottom'));
  }
}
