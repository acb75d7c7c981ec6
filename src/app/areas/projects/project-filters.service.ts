import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { UserService } from '../../base/server/user.service';
import { Zone } from '../customers/zone';

/** Which jobs the technician wants to find, and in which order. */
export interface ProjectFilters {
  showAssigned: boolean;
  showScheduled: boolean;
  includeCompleted: boolean;
  /** "YYYY-MM-DD", or empty. */
  fromDate: string;
  toDate: string;
  /** The server's id of a zone. */
  zone: number | null;
  /** A key of `ORDERS`. */
  orderBy: number | null;
}

export const NO_FILTERS: ProjectFilters = {
  showAssigned: false,
  showScheduled: false,
  includeCompleted: true,
  fromDate: '',
  toDate: '',
  zone: null,
  orderBy: null,
};

/** How the server can sort jobs. The keys are the numbers by which it knows each order. */
export const ORDERS: Record<number, string> = translatable({
  1: 'Due date (Past - Future)',
  2: 'Due date (Future - Past)',
  3: 'Job No (High - Low)',
  4: 'Job No (Low - High)',
});

/** The filters of the job search, which stay applied until the technician clears them. */
@Injectable({ providedIn: 'root' })
export class ProjectFiltersService {
  private readonly logService = inject(LogService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  async getApplied(): Promise<ProjectFilters | null> {
    const user = await this.userService.get();
    return user?.filtersApplied ? { ...NO_FILTERS, ...user.projectFilters } : null;
  }

  /**
   * Stores the filters for later searches. A failure is only logged, because the open search applies them all the same.
   */
  async save(filters: ProjectFilters | null): Promise<void> {
    await this.userService
      .update({ filtersApplied: !!filters, projectFilters: filters ?? NO_FILTERS })
      .catch(error => this.logService.err('The filters of the job search could not be stored', error));
  }

  /** Describes the filters in at most two lines: first what is searched for, then the dates. */
  describe(filters: ProjectFilters, zones: Zone[]): string[] {
    const { showAssigned, showScheduled, includeCompleted, fromDate, toDate, zone, orderBy } = filters;
    const { translate } = this;
    const zoneName = zones.find(({ tarVEXId }) => tarVEXId === zone)?.name ?? `${translate.instant('Zone')} ${zone}`;
    const what = [
      showAssigned && translate.instant('Assigned to you'),
      showScheduled && translate.instant('Scheduled to you'),
      !includeCompleted && translate.instant('No completed jobs'),
      zone && zoneName,
      orderBy && `${translate.instant('order by')} ${translate.instant(ORDERS[orderBy])}`,
    ];
    const when = [
      fromDate && `${translate.instant('From')} ${formatDate(fromDate, 'DD MMM YYYY')}`,
      toDate && `${translate.instant('to')} ${formatDate(toDate, 'DD MMM YYYY')}`,
    ];
    return [what.filter(Boolean).join(', '), when.filter(Boolean).join(' ')].filter(Boolean).map(line => `${line}.`);
  }
}
