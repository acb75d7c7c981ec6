import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { ClockOnOffRecord } from './clock-on-off-record';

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

  /**
   * Keeps the order of a working day, even if an earlier message was given up: the queue still tries it now and then. A
   * clock-off that arrived after it was taken back would end the day.
   */
  override follows(earlier: ApiMessage): boolean {
    return earlier instanceof ClockOnOffPostMessage && dayOf(earlier) === dayOf(this);
  }
}

/** The day of the clock-on. The record of a clock-off has the time of the clock-on as well. */
const dayOf = ({ entity }: ClockOnOffPostMessage) => entity.getRecord()?.clockOnTime?.slice(0, 10);
