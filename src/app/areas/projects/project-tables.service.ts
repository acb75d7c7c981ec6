import { Injectable, inject } from '@angular/core';
import { JobsService } from './jobs.service';
import { ProjectTS } from './project-ts';
import { QuotesService } from './quotes.service';
import { TimesheetProjectsService } from './timesheet-projects.service';

/** Finds the table of a project: `JobsService` for a job, `QuotesService` for a quote. */
@Injectable({ providedIn: 'root' })
export class ProjectTablesService {
  private readonly jobsService = inject(JobsService);
  private readonly quotesService = inject(QuotesService);

  for({ isQuote }: { isQuote?: unknown }): TimesheetProjectsService<ProjectTS> {
    return isQuote ? this.quotesService : this.jobsService;
  }
}
