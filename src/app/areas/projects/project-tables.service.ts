import { Injectable, inject } from '@angular/core';
import { JobsService } from './jobs.service';
import { ProjectTS } from './project-ts';
import { QuotesService } from './quotes.service';
import { TimesheetProjectsService } from './timesheet-projects.service';

/** Where jobs and quotes are stored: two tables that answer alike. */
@Injectable({ providedIn: 'root' })
export class ProjectTablesService {
  private readonly jobsService = inject(JobsService);
  private readonly quotesService = inject(QuotesService);

  for({ isQuote }: { isQuote?: unknown }): TimesheetProjectsService<ProjectTS> {
    return isQuote ? this.quotesService : this.jobsService;
  }
}
