import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { translatable } from '../../base/basics/translatable';

/** By their ids. */
const STATUSES = translatable([
  'None',
  'Pending Behind',
  'Pending',
  'Pending Ahead',
  'Active Behind',
  'Active',
  'Active Ahead',
  'Closed Behind',
  'Closed',
  'Closed Ahead',
]);

/** What a new task starts with. */
export const PENDING_STATUS_ID = 2;

/** What one that is done gets. */
export const CLOSED_STATUS_ID = 8;

/** How a task stands. */
@Injectable({ providedIn: 'root' })
export class TasksService {
  private readonly translate = inject(TranslateService);

  readonly ClosedStatuses = [7, 8, 9];

  /** In the language of the moment. */
  get Statuses(): { id: number; status: string }[] {
    return STATUSES.map((text, id) => ({ id, status: this.translate.instant(text) }));
  }

  isClosedStatus(id: number | null): boolean {
    return this.ClosedStatuses.includes(id!);
  }

  /** Whatever isn't closed, "None" included. */
  isPendingStatus(id: number | null): boolean {
    return !this.isClosedStatus(id);
  }
}
