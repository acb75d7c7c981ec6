import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { AssetHistory } from './asset-history';

/** Asks the server for the past tests of an asset, which aren't stored on the device. */
@Injectable({ providedIn: 'root' })
export class AssetTestHistoryService {
  private readonly api = inject(APIService);
  private readonly apiMessageErrorService = inject(ApiMessageErrorService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** A page of an asset's past tests. `offset` is the number of the first one, from 1. */
  async getAssetHistory(offset: number, companyId: number, assetId: number): Promise<AssetHistory[]> {
    const module = await this.userService.getCurrentModuleName();
    const route = `companies/${companyId}/assetHistory/${assetId}?offset=${offset}&module=${module}`;
    try {
      return this.convertToAssetHistory(await this.api.get<ServerRecord[] | null>(route));
    } catch (error) {
      if (!this.apiMessageErrorService.isExpiredSession(error))
        await this.toast.presentToast(error as string, ToastOptions.untilClosed());
      throw error;
    }
  }

  convertToAssetHistory(records: ServerRecord[] | null): AssetHistory[] {
    return (records ?? []).map(record => {
      const test = fromServer(AssetHistory, record);
      // A missing date would be formatted as today's.
      test.testRecordDate &&= this.dateTimeService.formatNumberDate(test.testRecordDate);
      test.testRecordEmployee ||= this.translate.instant('No technician');
      test.serviceLevelName ||= this.translate.instant('No service level.');
      return test;
    });
  }
}
