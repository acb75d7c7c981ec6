import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { failureText } from '../../base/basics/failure-text';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageAPIService } from '../../base/queue/api-message-api.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { FormattedError } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { ServerRecord } from '../../base/store/server-record';
import { CustomersService } from '../customers/customers.service';
import { SitesService } from '../customers/sites.service';
import { CostCenter } from './cost-center';
import { newCostCenter } from './cost-center-message';
import { ProjectPostMessage, sentCostCenters } from './project-message';
import { ProjectsService, wholeProject } from './project.service';
import { SalesProject } from './sales-project';

/** Creates a project on the server while the technician waits for it. */
@Injectable({ providedIn: 'root' })
export class ProjectSenderService {
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly customersService = inject(CustomersService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly projectsService = inject(ProjectsService);
  private readonly sitesService = inject(SitesService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** What the server said when it refused the last project. Empty where nothing arrived. */
  refusal = '';

  private lastSend: Promise<unknown> = Promise.resolve();

  /** False where it did not arrive. It fails only where the session has expired. */
  sendProjectMessage(project: SalesProject): Promise<boolean> {
    // A second tap finds the project sent.
    const sending = this.lastSend.then(() => this.sendWithCustomer(project));
    this.lastSend = sending.catch(() => undefined);
    return sending;
  }

  private async sendWithCustomer(project: SalesProject): Promise<boolean> {
    // What followed its arrival has failed, and the technician tries again.
    if (project.tarVEXId) return true;
    this.refusal = '';
    await this.loadingService.present({ content: this.translate.instant('Sending to tarVEX...') });
    try {
      const { customerDetails, siteDetails } = project;
      const messages = await this.apiMessageService.getProjectMessages(project);
      const creationOf = (record: { id: string } | null) =>
        messages.find(message => message.isPostMessage() && message.entityId === record?.id);
      // The project names them by the ids that the server gives them.
      const customerMessage = creationOf(customerDetails);
      if (customerMessage) await this.sendCustomeAPIMessage(customerMessage, project);
      const siteMessage = creationOf(siteDetails);
      if (siteMessage) await this.sendSiteAPIMessage(siteMessage, project);
      await this.sendProject(project, creationOf(project));
      return true;
    } catch (error) {
      if (this.errors.isExpiredSession(error)) throw failureText(error);
      this.logService.err('sendProjectMessage()', error);
      const answer = error as FormattedError;
      if (answer.status === 422) this.refusal = this.errors.getErrorMessageString(answer);
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async sendCustomeAPIMessage(message: ApiMessage, project: SalesProject): Promise<void> {
    const { siteDetails } = project;
    const customer = project.customerDetails!;
    const { Id } = await this.send(message, this.translate.instant('Unable to create customer.'));
    customer.tarVEXId = Id;
    // From now on his sites are found by it.
    const sites = await this.sitesService.changeStored({ filters: { newCustomerId: customer.id } }, site =>
      site.setClientIds([Id]),
    );
    if (siteDetails?.newCustomerId === customer.id) siteDetails.clientIds = [Id];
    await this.customersService.setServerId(customer.id, Id);
    await this.projectsService.updateCustomersSitesDetails([customer], sites);
    await this.apiMessageDbService.deleteById(message.id);
  }

  private async sendSiteAPIMessage(message: ApiMessage, project: SalesProject): Promise<void> {
    const site = project.siteDetails!;
    const { Id } = await this.send(message, this.translate.instant('Unable to create site.'));
    site.tarVEXId = Id;
    await this.sitesService.setServerId(site.id, Id);
    await this.projectsService.updateCustomersSitesDetails([], [site]);
    await this.apiMessageDbService.deleteById(message.id);
  }

  private async sendProject(project: SalesProject, waiting?: ApiMessage): Promise<void> {
    const current = new ProjectPostMessage(null, wholeProject(project));
    // The same at every attempt: by it the server knows the project again when its answer got lost.
    current.id = waiting?.id ?? project.id;
    // What the server may hold already is sent as it was then; what has changed since follows.
    const sent = waiting && (await this.idempotencyKeys.getById(waiting.id)) ? waiting : current;
    if (sent === current) await this.apiMessageDbService.updateRecordByUUID(current);
    const changes = takeIds(project, sent.body as ServerRecord, await this.send(sent));
    if (JSON.stringify(sent.body) !== JSON.stringify(current.body)) changes.push({ entityObj: project });
    await this.apiMessageService.createMessage(changes);
    // A refresh may have brought it between two attempts.
    await this.projectsService.delete({ filters: { tarVEXId: project.tarVEXId, isQuote: !!project.isQuote } });
    await this.projectsService.updateProject(project, true);
    await this.apiMessageDbService.delete({ filters: { entityId: project.id, apiType: 'post' } });
  }

  private async send(message: ApiMessage, failure?: string): Promise<ServerRecord> {
    const { response, error } = await this.apiMessageAPIService.sendMessage(message);
    if (response) return response.data;
    if (failure && !this.errors.isExpiredSession(error)) void this.toastService.presentToast(failure);
    throw error;
  }
}

/**
 * The server answers in the order of what it was sent. A cost centre that was changed since is made anew and the old one
 * deleted: gives these changes.
 */
function takeIds(
  project: SalesProject,
  sent: ServerRecord,
  { Id, Sections = [] }: ServerRecord,
): MessageConfiguration[] {
  const changes: MessageConfiguration[] = [];
  project.tarVEXId = Id;
  for (const [at, section] of project.sections.entries()) {
    const { Id: sectionID = section.tarVEXId, CostCenters = [] }: ServerRecord = Sections[at] ?? {};
    section.tarVEXId = sectionID;
    const made: { body: string; tarVEXId: number }[] = (sent['Sections']?.[at]?.CostCenters ?? []).map(
      (body: object, place: number) => ({ body: JSON.stringify(body), tarVEXId: CostCenters[place]?.Id ?? 0 }),
    );
    for (const costCenter of sentCostCenters(project, section)) {
      const body = JSON.stringify(newCostCenter(costCenter, project));
      const same = made.findIndex(one => one.body === body);
      if (same < 0) changes.push({ entityObj: costCenter, projectObj: project });
      else Object.assign(costCenter, { sectionID, tarVEXId: made.splice(same, 1)[0].tarVEXId });
    }
    for (const { tarVEXId } of made) {
      const entityObj = Object.assign(new CostCenter(), { sectionID, tarVEXId });
      changes.push({ entityObj, projectObj: project, isDeleteMsg: true });
    }
  }
  return changes;
}
