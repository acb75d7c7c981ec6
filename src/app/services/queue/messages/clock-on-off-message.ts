import { ClockOnOffRecord } from '../../timesheet/clock-on-off-record';
import { ApiMessage, PostMessage } from '../api-message';
import { MessageConfiguration } from '../message-configuration';
import { entityOf } from '../message-entity';

class ClockOnOffEntity extends entityOf('clock-on-off', ClockOnOffRecord) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.companyId = this.getRecord()?.defaultCompanyId ?? 0;
    this.projectId = null;
  }

  override getURL(): string {
    return `/clockOnOff/?module=${this.getRecord()?.moduleName === 'SE' ? 'SE' : 'TS'}`;
  }
}

export class ClockOnOffPostMessage extends PostMessage(ClockOnOffEntity) {
  override bodyOf({ clockOnTime, clockOffTime }: ClockOnOffRecord): object {
    return clockOffTime === null ? { ClockOnTime: clockOnTime } : { ClockOffTime: clockOffTime };
  }

  /** A clock-off that arrived after the technician took it back would end his day. What was given up holds back none. */
  override follows(earlier: ApiMessage): boolean {
    return earlier.entityType === this.entityType && earlier.isPending();
  }
}
