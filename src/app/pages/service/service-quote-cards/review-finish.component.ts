import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { QuoteAcceptanceService } from '../../../areas/billing/quote-acceptance.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { OpenCard } from '../../../areas/service/open-card';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { Once } from '../../../base/basics/once';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { AgendaTSAPIService } from '../../../shell/download/agenda-ts-api.service';
import { UnsentSaleService } from '../service-job-cards-review/unsent-sale.service';

/**
 * The buttons at the end of a quote's card: the customer chooses among the options, or takes all of them. Either way
 * leads to the review.
 */
@Component({
  selector: 'app-review-finish',
  templateUrl: './review-finish.component.html',
  styleUrl: './review-finish.component.scss',
  imports: [IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ReviewFinishComponent {
  private readonly agendaTSAPI = inject(AgendaTSAPIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly projectsService = inject(ProjectsService);
  private readonly quoteAcceptance = inject(QuoteAcceptanceService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsentSale = inject(UnsentSaleService);

  @Input({ required: true }) card!: OpenCard;

  private readonly once = new Once();

  protected reviewOptions(isBilling: boolean): Promise<void> {
    return this.once.take('review', async () => {
      if (!(await this.networkService.ensureOnline())) return;
      if (!(await this.unsentSale.canContinue(this.card.projectInfo))) return;
      await this.loadingService.present({ content: this.translate.instant('Updating quote info...') });
      try {
        await this.open(await this.download(), isBilling);
      } catch (error) {
        this.logService.err('The options of a quote could not be opened', error);
        const text = this.translate.instant('This could not be opened. Please try again.');
        if (!this.errors.isExpiredSession(error))
          void this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      } finally {
        await this.loadingService.dismiss();
      }
    });
  }

  private async download(): Promise<SalesProject> {
    const { companyId, tarVEXId } = this.card.projectInfo;
    const quote = await this.agendaTSAPI.downloadQuote(companyId!, tarVEXId!);
    if (!quote) throw new Error(`Quote ${tarVEXId} did not come`);
    await this.quoteAcceptance.restore(quote);
    return quote;
  }

  private async open(project: SalesProject, isBilling: boolean): Promise<void> {
    const { projectsService } = this;
    projectsService.setInitialData(project);
    projectsService.navParams = { project, isQuotesInService: true };
    if (isBilling) projectsService.updateSelections(project, true);
    await this.navController.navigateForward(isBilling ? '/billing' : '/presentation');
  }
}
