import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { MembershipsService } from '../../../areas/customers/memberships.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { LogService } from '../../../base/basics/log.service';
import { translatable } from '../../../base/basics/translatable';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';

/** The job that a quote has become. */
@Component({
  selector: 'page-billing-job',
  templateUrl: './billing-job.page.html',
  styleUrl: './billing-job.page.scss',
  imports: [IonButton, IonCard, IonChip, IonContent, IonIcon, PageHeaderComponent, SafeHtmlPipe, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BillingJobPage implements OnInit {
  private readonly logService = inject(LogService);
  private readonly membershipsService = inject(MembershipsService);
  private readonly navController = inject(NavController);
  private readonly nextSteps = inject(NextStepsService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);

  private readonly quote = this.projectsService.project!;
  private readonly response = this.projectsService.navParams.response;
  protected readonly job = this.response?.['job'] ?? {};
  protected readonly pageTitle: string = this.translate.instant('Job #{{projectId}}', { projectId: this.job['Id'] });
  protected readonly customer = this.quote.customerDetails;
  protected readonly site = this.quote.siteDetails;
  protected membershipTitle = '';

  async ngOnInit(): Promise<void> {
    void this.actionSheetDone();
    try {
      const membership = await this.membershipsService.getBytarVEXId(this.job['MembershipId']);
      this.membershipTitle = membership?.name ?? '';
    } catch (error) {
      this.logService.err('The membership of a job can’t be read.', error);
    }
  }

  protected async goToHomePage(): Promise<void> {
    await this.navController.navigateRoot('/agenda');
  }

  private async actionSheetDone(): Promise<void> {
    const isDone = !!this.response?.['success'];
    const text = isDone
      ? this.translate.instant('Quote {{quoteNo}} updated in tarVEX. Quote converted to job {{jobNo}}.', {
          quoteNo: this.quote.tarVEXId,
          jobNo: this.job['Id'],
        })
      : this.translate.instant("Can't convert to job");
    const step = await this.nextSteps.ask(text, [translatable('Go to schedule')], isDone ? 'success' : 'warning');
    if (step) await this.goToHomePage();
  }
}
