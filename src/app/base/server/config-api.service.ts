import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ServerRecord } from '../store/server-record';
import { ApiMessageErrorService } from './api-message-error.service';
import { APIService } from './api.service';
import { configFromServer } from './config';
import { ConfigService } from './config.service';
import { StandardResponse, standardResponse } from './standard-response';

@Injectable({ providedIn: 'root' })
export class ConfigAPIService {
  private readonly api = inject(APIService);
  private readonly apiMessageErrorService = inject(ApiMessageErrorService);
  private readonly configService = inject(ConfigService);
  private readonly translate = inject(TranslateService);

  async getConfig(): Promise<ServerRecord> {
    try {
      return await this.api.get<ServerRecord>('companies/0/config/?module=CM');
    } catch (error) {
      this.apiMessageErrorService.tell(error);
      throw error;
    }
  }

  /** Stores the tenant's settings. Without a record, they are requested from the server. */
  async updateConfig(server?: ServerRecord): Promise<StandardResponse> {
    const config = configFromServer(server ?? (await this.getConfig()));
    try {
      await this.configService.update(config);
    } catch {
      const message = this.translate.instant('Error occurred while updating build configuration');
      this.apiMessageErrorService.tell(message);
      throw { ...standardResponse(), message };
    }
    return { success: true, message: '' };
  }
}
