import { ApiMessage, PostMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { MobileStatusLog } from './mobile-status-log';

class MobileStatusLogEntity extends entityOf('mobile-status-log', MobileStatusLog) {
  override getProject(): ProjectOfMessage {
    const { projectId, isQuote } = this.entityObj;
    return { projectId, messageType: isQuote ? 'Quote' : 'Job' };
  }

  override getURL(): string {
    return '/mobileStatusLogs/?module=SE';
  }
}

export class MobileStatusLogPostMessage extends PostMessage(MobileStatusLogEntity) {
  override bodyOf(log: MobileStatusLog): object {
    return {
      ProjectID: log.projectId,
      DepartmentID: log.costCenterId,
      IsQuote: log.isQuote ? 1 : 0,
      JobCardDate: log.jobCardDate,
      MobileStatusID: log.statusId,
      TimeStamp: log.date,
      Longitude: log.longitude,
      Latitude: log.latitude,
    };
  }

  /** Waits for earlier statuses of the same cost centre, because the office shows the status that arrived last. */
  override follows(earlier: ApiMessage): boolean {
    const { costCenterId, isQuote } = this.entity.entityObj;
    const other = earlier.entity?.entityObj ?? {};
    const isSamePlace = other['costCenterId'] === costCenterId && !!other['isQuote'] === !!isQuote;
    return earlier.entityType === this.entityType && isSamePlace && !earlier.isRefused;
  }
}
