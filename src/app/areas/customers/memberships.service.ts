import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { translatable } from '../../base/basics/translatable';
import { ServerRecord } from '../../base/store/server-record';
import { TableService } from '../../base/store/table.service';
import { Membership } from './membership';

/** The singular and the plural of each unit. */
const UNITS: Record<string, [string, string]> = translatable({
  Year: ['Year', 'Years'],
  Month: ['Month', 'Months'],
  Week: ['Week', 'Weeks'],
});

@Injectable({ providedIn: 'root' })
export class MembershipsService extends TableService<Membership> {
  readonly DB_KEY = 'Memberships';

  private readonly translate = inject(TranslateService);

  createObject(record: ServerRecord): Membership {
    return new Membership(record);
  }

  getFullDuration(membership?: Membership | null): string {
    if (!membership) return '';
    const { durationNumber, durationValue } = membership;
    const unit = UNITS[durationValue]?.[durationNumber === 1 ? 0 : 1];
    return `${durationNumber} ${unit ? this.translate.instant(unit) : ''}`;
  }
}
