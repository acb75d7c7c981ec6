import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { ProjectSenderService } from '../sales/project-sender.service';
import { SalesProject } from '../sales/sales-project';

/** Sees to it that the server bills what the technician sees. */
@Injectable({ providedIn: 'root' })
export class CreateInvoiceService {
  private readonly errors = inject(ApiMessageErrorService);
  private readonly logService = inject(LogService);
  private readonly projectSender = inject(ProjectSenderService);

  /** Sends at once what waits of a project. The message says why something has not arrived. */
  async sendProjectMessages(project: SalesProject): Promise<{ success: boolean; message: string }> {
    try {
      await this.projectSender.sendProjectMessages(project);
      return { success: true, message: '' };
    } catch (error) {
      this.logService.err('sendProjectMessages()', error);
      return { success: false, message: this.errors.getReason(error) };
    }
  }
}
