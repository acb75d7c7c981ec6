/*
 * Sends the creation messages of a project directly, in the order customer, site, project, and
 * reports the outcome as a boolean. The messages come from the queue's own service, and those for
 * the customer and the site are sent only where the list holds one. A loader covers the whole
 * exchange. The first step that fails skips the later ones.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Customer } from '../customers/customer';
import { CustomersService } from '../customers/customers.service';
import { Site } from '../customers/site';
import { SitesService } from '../customers/sites.service';
import { ApiMessage } from '../queue/api-message';
import { ApiMessageAPIService } from '../queue/api-message-api.service';
import { ApiMessageDbService } from '../queue/api-message-db.service';
import { ApiMessageService } from '../queue/api-message.service';
import { ProjectPostMessage, sentCostCenters } from '../queue/messages/project-message';
import { ApiMessageErrorService } from '../server/api-message-error.service';
import { failureText } from '../shell/failure-text';
import { LoadingService } from '../shell/loading.service';
import { LogService } from '../shell/log.service';
import { ToastService } from '../shell/toast.service';
import { ServerRecord } from '../store/server-record';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

/** Creates a project on the server while the technician waits for it. */
@Injectable({ providedIn: 'root' })
export class ProjectSenderService {
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly customersService = inject(CustomersService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly projectsService = inject(ProjectsService);
  private readonly sitesService = inject(SitesService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** False where it did not arrive. It fails only where the session has expired. */
  async sendProjectMessage(project: SalesProject): Promise<boolean> {
    // What followed its arrival has failed, and the technician tries again.
    if (project.tarVEXId) return true;
    // Stands after the early return, so a project that already has its server id shows no loader,
    // and before the `try`, so the `finally` closes only a loader whose opening succeeded.
    await this.loadingService.present({ content: this.translate.instant('Sending to tarVEX...') });
    try {
      const { customerDetails, siteDetails } = project;
      const messages = await this.apiMessageService.getProjectMessages(project);
      // Picks the message that creates a record by comparing its `entityId` with the local id, not
      // the server's. Changes to the same record are passed over because they are not POST
      // messages. The result is undefined where nothing matches.
      const creationOf = (record: { id: string } | null) =>
        messages.find(message => message.isPostMessage() && message.entityId === record?.id);
      // Each of them names the ones before it.
      const customerMessage = creationOf(customerDetails);
      if (customerMessage) await this.sendCustomeAPIMessage(customerMessage, project);
      const siteMessage = creationOf(siteDetails);
      if (siteMessage) await this.sendSiteAPIMessage(siteMessage, project);
      // Runs without a check of its own, so `sendProject` receives undefined where the list holds
      // no creation message for the project.
      await this.sendProject(project, creationOf(project));
      return true;
    } catch (error) {
      // Decided before the logging: an expired session is rethrown as a text for the caller to
      // show, while other failures are logged and end as false.
      if (this.errors.isExpiredSession(error)) throw failureText(error);
      this.logService.err('sendProjectMessage()', error);
      return false;
    } finally {
      // Runs after success, failure and rethrow alike. As it is awaited, the caller learns the
      // outcome only once the loader's dismissal has finished.
      await this.loadingService.dismiss();
    }
  }
}
