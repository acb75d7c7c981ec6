import { Injectable, inject } from '@angular/core';
import { PricingTier } from '../../areas/prices/pricing-tier';
import { PricingTiersService } from '../../areas/prices/pricing-tiers.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { saleOf } from '../../areas/sales/sales-project-download.service';
import { DateTimeService } from '../../base/basics/date-time.service';
import { EventService } from '../../base/basics/event.service';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';

/** Downloads the technician's sales work of today. */
@Injectable({ providedIn: 'root' })
export class AgendaAPIService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly eventService = inject(EventService);
  private readonly pricingTiersService = inject(PricingTiersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly userService = inject(UserService);

  /** Replaces the stored projects, except those with unsent changes and those of a company that doesn't answer. */
  readonly downloadAgenda = Object.assign(() => this.download(), { table: this.projectsService.DB_KEY });

  private async download(): Promise<void> {
    const askedAt = performance.now();
    const answers = await this.assignedDataAPIService.getCompanyAnswers({
      type: 'runsheet',
      scope: this.api.COMPANY_SHARED_GET_ALL,
      query: {
        Date: this.dateTimeService.today(),
        loadAttachments: (await this.userService.getDownloadImages()).downloadImages,
        module: await this.userService.getCurrentModule('SA'),
        appVersion: (await this.userService.getAppVersion()) ?? '',
      },
    });
    const answered = answers.filter(({ records }) => records?.length);
    if (!answered.length) return;

    const pricingTiers = await this.pricingTiersService.get();
    const projects = answered
      .flatMap(({ records }) => records ?? [])
      .flatMap(({ Jobs, Quotes }) => [
        ...toProjects(Jobs, false, pricingTiers),
        ...toProjects(Quotes, true, pricingTiers),
      ]);
    // If every company has answered, the answers replace all stored projects. A filter by company would miss some: a
    // single company is asked as 0, but its projects may have another company id.
    const isComplete = answered.length === answers.length;
    const companies = { companyId: answered.map(({ companyId }) => companyId) };
    await this.projectsService.replacePart(projects, isComplete ? {} : { findIn: companies }, askedAt);
    this.eventService.publish('EVENT_PROJECT_MODIFIED');
  }
}

const toProjects = (records: ServerRecord[] | undefined, isQuote: boolean, pricingTiers: PricingTier[]) =>
  (records ?? []).filter(Boolean).map(record => saleOf(record, isQuote, pricingTiers));
