import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { translatable } from '../../base/basics/translatable';

/** The texts of the statuses, in the order of their ids. */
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

/** The status of a new task. */
export const PENDING_STATUS_ID = 2;

/** The status of a task that is done. */
export const CLOSED_STATUS_ID = 8;

/** The statuses of tasks, and which of them count as closed. */
@Injectable({ providedIn: 'root' })
export class TasksService {
  private readonly translate = inject(TranslateService);

  readonly ClosedStatuses = [7, 8, 9];

  /** All statuses, in the current language. */
  get Statuses(): { id: number; status: string }[] {
    return STATUSES.map((text, id) => ({ id, status: this.translate.instant(text) }));
  }

  isClosedStatus(id: number | null): boolean {
    return this.ClosedStatuses.includes(id!);
  }

  /** Whether a task isn't closed. That includes the status "None". */
  isPendingStatus(id: number | null): boolean {
    return !this.isClosedStatus(id);
  }
}
