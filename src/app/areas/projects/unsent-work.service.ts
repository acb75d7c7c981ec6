import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { QueryOptions } from '../../base/store/table-types';

/** What the technician did and the server doesn't know yet. Downloads leave it alone. */
@Injectable({ providedIn: 'root' })
export class UnsentWorkService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly handlers = inject(MessageHandlersService);

  /** The queued messages without those that the server has refused for good. */
  async getMessages(options: QueryOptions<ApiMessage>): Promise<ApiMessage[]> {
    return (await this.apiMessageDbService.get(options)).filter(message => !this.isRefused(message));
  }

  /**
   * The messages whose changes a refresh of the job or quote would undo. Asset tests are not among them: since mobile
   * API 19.0, the record of a project holds none.
   */
  async getProjectMessages(filters: Partial<Pick<ApiMessage, 'projectId' | 'messageType'>>): Promise<ApiMessage[]> {
    return (await this.getMessages({ filters })).filter(({ entityType }) => entityType !== 'assets-test');
  }

  getScheduleMessages(): Promise<ApiMessage[]> {
    return this.getMessages({ findIn: { entityType: ['schedule', 'stock-material'] } });
  }

  /**
   * Whether the server has refused the message for good. It no longer counts as refused once the technician sends it
   * again.
   */
  private isRefused(message: ApiMessage): boolean {
    const { backgroundSyncStatusTS, errorCode } = message;
    return (
      backgroundSyncStatusTS === 'ignore' &&
      this.handlers.of(message).some(({ finalCodes }) => finalCodes?.includes(errorCode ?? 0))
    );
  }
}
