import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { SalesProject } from './sales-project';

/** Single jobs and quotes with their prices, as the server has them at the moment. */
@Injectable({ providedIn: 'root' })
export class SalesProjectDownloadService {
  private readonly api = inject(APIService);

  async getProject({ companyId, isQuote }: SalesProject, tarVEXId: number): Promise<SalesProject> {
    const [kind, module] = isQuote ? ['quotes', 'QS'] : ['jobs', 'IV'];
    const record = await this.api.get<ServerRecord>(
      `companies/${companyId}/${kind}/${tarVEXId}?module=${module}&appVersion=${UserService.appVersion}`,
      { throwFullError: true, skipOfflineAlert: true },
    );
    return fromServer(SalesProject, record);
  }
}
