import { Injectable, inject } from '@angular/core';
import { AssignedDataAPIService } from '../download/assigned-data-api.service';
import { APIService } from '../server/api.service';
import { UserService } from '../server/user.service';
import { AttachmentSaveApiDataService } from './attachment-save-api-data.service';

@Injectable({ providedIn: 'root' })
export class AttachmentsAPIService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly attachmentSaveApiDataService = inject(AttachmentSaveApiDataService);
  private readonly userService = inject(UserService);

  /** Those of the week's work. */
  async downloadAttachments(checkLocalData: boolean): Promise<unknown> {
    return this.assignedDataAPIService.storeAssignedData({
      type: 'attachments',
      scope: this.api.COMPANY_SHARED_CUSTOMERS,
      table: this.attachmentSaveApiDataService,
      checkLocalData,
      query: { isweek: 1, module: (await this.userService.getCurrentModuleName()) ?? '' },
    });
  }
}
