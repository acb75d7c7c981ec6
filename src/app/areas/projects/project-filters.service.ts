import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { UserService } from '../../base/server/user.service';
import { Zone } from '../customers/zone';

/** What the technician wants the server to look for. */
export interface ProjectFilters {
  showAssigned: boolean;
  showScheduled: boolean;
  includeCompleted: boolean;
  /** "YYYY-MM-DD", or empty. */
  fromDate: string;
  toDate: string;
  /** The server id. */
  zone: number | null;
  /** One of `ORDERS`. */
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

/** By the numbers that the server knows. */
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

  /** The search goes on with them also where they can't be stored. */
  async save(filters: ProjectFilters | null): Promise<void> {
    await this.userService
      .update({ filtersApplied: !!filters, projectFilters: filters ?? NO_FILTERS })
      .catch(error => this.logService.err('The filters of the job search could not be stored', error));
  }

  /** One line for the dates, one for all else; none where there is nothing to tell. */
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
