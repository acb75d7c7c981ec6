import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { Quote } from '../../../areas/projects/quote';
import { QuotesService } from '../../../areas/projects/quotes.service';
import { ProjectSenderService } from '../../../areas/sales/project-sender.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageService } from '../../../base/queue/api-message.service';
import { ApiMessageErrorService, UNANSWERED } from '../../../base/server/api-message-error.service';
import { MobileActivityLogAPIService } from '../../../base/server/mobile-activity-log-api.service';

const TEXTS = translatable({
  lost: 'Your internet connection was lost.  Check your schedule to see if your job was created, or press Create to try again.',
  failed: 'Something went wrong. Please try again later.',
  job: { creating: 'Creating Service Job...', created: 'Job created' },
  quote: { creating: 'Creating Service Quote...', created: 'Quote created' },
  outdated: 'An earlier try has created it. Ask the office to correct:',
});

/**
 * The details of a new job or quote that no later message can change. Each has its name, the entered value and the
 * value that the server has.
 */
const getDetails = (entered: SalesProject, made: Job | Quote): [string, unknown, unknown][] => [
  [translatable('Name'), entered.requestNo, made.jobName],
  [translatable('Order number'), entered.orderNo, made.orderNo],
  [translatable('Due Date'), entered.dueDate, made.dueDate?.slice(0, 10)],
  [translatable('Assigned Technician'), entered.technicianTarVEXId, made.technicianId],
  [translatable('Sales person'), entered.salesPersonName, made.salesPersonName],
];

/** Has the server create a job or quote while the technician waits. */
@Injectable({ providedIn: 'root' })
export class NewJobSender {
  private readonly activityLog = inject(MobileActivityLogAPIService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly jobsService = inject(JobsService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly projectSender = inject(ProjectSenderService);
  private readonly projectsService = inject(ProjectsService);
  private readonly quotesService = inject(QuotesService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /**
   * Creates a job or quote, and gives it as Service works on it. After a failure, another try creates no second one.
   */
  async create(project: SalesProject): Promise<Job | Quote | undefined> {
    if (!(await this.networkService.ensureOnline())) return undefined;
    const { isQuote } = project;
    const texts = TEXTS[isQuote ? 'quote' : 'job'];
    try {
      const wasTried = !!project.tarVEXId || !!(await this.apiMessageService.getProjectMessages(project, true)).length;
      if (!(await this.projectSender.sendProjectMessage(project)))
        return this.tell(this.projectSender.refusal || TEXTS.lost);
      await this.loadingService.present({ content: this.translate.instant(texts.creating) });
      const created = await this.readBack(project);
      if (!created) throw new Error('The server has no answer.');
      project.draft = false;
      await this.projectsService.updateOrInsertBulkWithTarvexId([project]);
      // If there was no earlier try, a difference only means that the server writes the same value in another way.
      this.tellCreated(texts.created, wasTried ? getDetails(project, created) : []);
      void this.activityLog.submitMobileActivityLog(isQuote ? 'create_quote' : 'create_job');
      return created;
    } catch (error) {
      this.logService.err('A new job could not be created or read.', error);
      if (this.errors.isExpiredSession(error)) return undefined;
      return this.tell(this.errors.getReason(error) === this.translate.instant(UNANSWERED) ? UNANSWERED : TEXTS.failed);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private readBack({ companyId, tarVEXId, isQuote }: SalesProject): Promise<Job | Quote | undefined> {
    return isQuote
      ? this.quotesService.updateServiceQuote(Object.assign(new Quote(), { companyId, tarVEXId, isQuote }))
      : this.jobsService.updateServiceJob(Object.assign(new Job(), { companyId, tarVEXId }));
  }

  private tellCreated(text: string, details: ReturnType<typeof getDetails>): void {
    const lacking = details.filter(([, entered, made]) => entered && entered !== made).map(([name]) => name);
    const isOutdated = lacking.length > 0;
    const texts = isOutdated ? [TEXTS.outdated, lacking.map(name => this.translate.instant(name)).join(', ')] : [text];
    const told = texts.map(one => this.translate.instant(one)).join(' ');
    void this.toastService.presentToast(told, new ToastOptions(isOutdated));
  }

  private tell(failure: string): undefined {
    void this.toastService.presentToast(this.translate.instant(failure), ToastOptions.untilClosed());
  }
}
