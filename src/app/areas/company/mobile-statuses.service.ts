import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { MobileStatus, SCHEDULE_EFFECT_COMPLETE } from './mobile-status';

@Injectable({ providedIn: 'root' })
export class MobileStatusesService extends KeptTableService<MobileStatus> {
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'MobileStatuses-Sevice';

  createObject(record: ServerRecord): MobileStatus {
    return new MobileStatus(record);
  }

  async getStatusName(statusId: number): Promise<string> {
    return (await this.loadData()).find(status => status.statusId === statusId)?.name ?? '';
  }

  /** Companies that don't share their statuses have some of the same name, so the company's own is preferred. */
  async findNamed(name: string, ofQuotes: boolean, companyId?: number | null): Promise<MobileStatus | undefined> {
    const named = (await this.loadData()).filter(status => !!status.isQuote === ofQuotes && status.name === name);
    return named.find(status => status.companyId === companyId) ?? named[0];
  }

  async getMobileStatusesByCompany(companyId: number | null): Promise<MobileStatus[]> {
    const statuses = await this.loadData();
    if (await this.configService.isSharedDefaults()) return statuses;
    return statuses.filter(status => status.companyId === companyId);
  }

  /** The statuses with which a technician may finish the work on a job. */
  getJobComplitionStatus(companyId: number | null): Promise<MobileStatus[]> {
    return this.getCompletionStatuses(companyId, false);
  }

  getQuoteCompletionStatus(companyId: number | null): Promise<MobileStatus[]> {
    return this.getCompletionStatuses(companyId, true);
  }

  /** The statuses with which a technician may interrupt the work on a job, or on a quote. */
  async getPauseStatuses(companyId: number | null, ofQuotes: boolean): Promise<MobileStatus[]> {
    return (await this.getMobileStatusesByCompany(companyId)).filter(
      ({ isQuote, isBreak, isRemoved, scheduleEffect }) =>
        !!isQuote === ofQuotes && isBreak && !isRemoved && scheduleEffect === SCHEDULE_EFFECT_COMPLETE,
    );
  }

  private async getCompletionStatuses(companyId: number | null, ofQuotes: boolean): Promise<MobileStatus[]> {
    return (await this.getMobileStatusesByCompany(companyId)).filter(
      ({ isQuote, isBreak, isRemoved, required, scheduleEffect }) =>
        !!isQuote === ofQuotes &&
        !isBreak &&
        !isRemoved &&
        (required ? scheduleEffect === SCHEDULE_EFFECT_COMPLETE : !!scheduleEffect),
    );
  }
}
