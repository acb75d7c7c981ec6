import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { failureText } from '../../base/basics/failure-text';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageAPIService } from '../../base/queue/api-message-api.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { FormattedError } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { CustomersAPIService } from '../customers/customers-api.service';
import { CustomersService } from '../customers/customers.service';
import { Site } from '../customers/site';
import { SitesAPIService } from '../customers/sites-api.service';
import { SitesService } from '../customers/sites.service';
import { takeIds, takeLineIds } from './answered-ids';
import { addKnown } from './known-sale';
import { ChangeChoice, ProjectChangesService } from './project-changes.service';
import { ProjectPostMessage } from './project-message';
import { ProjectTry, canBecome, findMade, hasSameOwner, tryOf } from './project-tries';
import { ProjectsService } from './project.service';
import { wholeProject } from './sale-changes';
import { linesOf } from './sale-lines';
import { SalesProject } from './sales-project';
import { SalesProjectDownloadService } from './sales-project-download.service';

const OTHER_OWNER = translatable(
  'An earlier try has created number {{projectNo}}, for another customer or site. Try again to create a new one.',
);

/** Sends projects to the server while the technician waits for them. */
@Injectable({ providedIn: 'root' })
export class ProjectSenderService {
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly customersAPI = inject(CustomersAPIService);
  private readonly customersService = inject(CustomersService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly messageIntake = inject(ApiMessageIntakeService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly projectChanges = inject(ProjectChangesService);
  private readonly projectsService = inject(ProjectsService);
  private readonly sitesAPI = inject(SitesAPIService);
  private readonly sitesService = inject(SitesService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** The reason why the last project was refused. Empty if it was not refused, even if it could not be sent. */
  refusal = '';

  private lastSend: Promise<unknown> = Promise.resolve();

  /** Creates a project on the server. Returns false if that failed, and throws only if the session has expired. */
  sendProjectMessage(project: SalesProject): Promise<boolean> {
    return this.inTurn(() => this.create(project));
  }

  /**
   * Sends everything that the server lacks of a project, and throws the first failure. The next call sends only what is
   * left.
   */
  sendProjectMessages(project: SalesProject, choice?: ChangeChoice): Promise<void> {
    return this.inTurn(() => this.sendAll(project, choice));
  }

  /** Runs one call after the other, so that a second tap finds the project already sent. */
  private inTurn<T>(send: () => Promise<T>): Promise<T> {
    const sending = this.lastSend.then(send);
    this.lastSend = sending.catch(() => undefined);
    return sending;
  }

  private async sendAll(project: SalesProject, choice?: ChangeChoice, tell?: (text: string) => void): Promise<void> {
    await this.messageIntake.allQueued();
    if (!project.tarVEXId) {
      await this.projectsService.queueChanges(project);
      await this.sendWithCustomer(project, tell);
    }
    await this.projectChanges.send(project, choice);
  }

  private async create(project: SalesProject): Promise<boolean> {
    this.refusal = '';
    await this.loadingService.present({ content: this.translate.instant('Sending to tarVEX...') });
    try {
      await this.sendAll(project, {}, text => void this.toastService.presentToast(this.translate.instant(text)));
      return true;
    } catch (error) {
      if (this.errors.isExpiredSession(error)) throw failureText(error);
      this.logService.err('sendProjectMessage()', error);
      if (typeof error === 'string' || (error as FormattedError).status === 422)
        this.refusal = this.errors.getReason(error);
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  /** Sends a new customer and a new site before the project, because the project names them by their server ids. */
  private async sendWithCustomer(project: SalesProject, tell: (text: string) => void = () => {}): Promise<void> {
    const { customerDetails, siteDetails } = project;
    const messages = await this.apiMessageService.getProjectMessages(project);
    const creationOf = (record: { id: string } | null) =>
      messages.find(message => message.isPostMessage() && message.entityId === record?.id);
    const orTell = (text: string, about: string) => (error: unknown) => {
      if (!this.errors.isExpiredSession(error)) tell(text);
      throw Object.assign(error as FormattedError, { about });
    };
    const customerMessage = creationOf(customerDetails);
    if (customerMessage)
      await this.sendCustomeAPIMessage(customerMessage, project).catch(
        orTell(translatable('Unable to create customer.'), customerDetails!.getFullName()),
      );
    const siteMessage = creationOf(siteDetails);
    if (siteMessage)
      await this.sendSiteAPIMessage(siteMessage, project).catch(
        orTell(translatable('Unable to create site.'), siteDetails!.name),
      );
    await this.sendProject(project, creationOf(project));
  }

  private async sendCustomeAPIMessage(message: ApiMessage, project: SalesProject): Promise<void> {
    const { siteDetails } = project;
    const customer = project.customerDetails!;
    const { companyId, isCompany } = customer;
    const Id = await this.sendNew(
      message,
      async id => textsOfCustomer(await this.customersAPI.downloadCustomerInfo(companyId, id, isCompany)),
      textsOfCustomer(customer),
    );
    customer.tarVEXId = Id;
    // From now on, the customer's sites are found by his server id.
    const sites = await this.sitesService.changeStored({ filters: { newCustomerId: customer.id } }, site =>
      site.setClientIds([Id]),
    );
    if (siteDetails?.newCustomerId === customer.id) siteDetails.clientIds = [Id];
    await this.customersService.setServerId(customer.id, Id);
    await this.projectsService.updateCustomersSitesDetails([customer], sites);
    await this.apiMessageService.deleteMessagesByEntityId(customer.id);
  }

  private async sendSiteAPIMessage(message: ApiMessage, project: SalesProject): Promise<void> {
    const site = project.siteDetails!;
    const Id = await this.sendNew(
      message,
      async id => textsOfSite(await this.sitesAPI.downloadSite(id, project.companyId)),
      textsOfSite(site),
    );
    site.tarVEXId = Id;
    await this.sitesService.setServerId(site.id, Id);
    await this.projectsService.updateCustomersSitesDetails([], [site]);
    await this.apiMessageService.deleteMessagesByEntityId(site.id);
  }

  private async sendProject(project: SalesProject, waiting?: ApiMessage): Promise<void> {
    const message = new ProjectPostMessage(null, wholeProject(project));
    // The id is the same at every attempt, so that the server recognises the project.
    message.id = waiting?.id ?? project.id;
    const current = tryOf(message);
    const sent = await this.chooseTry(message, waiting);
    const answer = await this.send(message);

    const isUncertain = message.otherTries.length > 0;
    const hasLines = project.getProjectCostCenters().some(one => linesOf(one).length);
    const copy = isUncertain || hasLines ? await this.readMade(project, answer['Id'], isUncertain) : undefined;
    const copied = copy && tryOf(new ProjectPostMessage(null, wholeProject(copy)));
    const made = isUncertain ? copied && findMade([sent, ...message.otherTries], copied) : sent;
    if (!made || !hasSameOwner(made, current)) {
      await firstValueFrom(this.idempotencyKeys.deleteIdempotencyKey$(message.id));
      throw this.translate.instant(OTHER_OWNER, { projectNo: answer['Id'] });
    }

    const taken = takeIds(project, made, answer);
    if (copy) takeLineIds(project, copy);
    addKnown(project, taken);
    await this.storeSent(project);
  }

  /**
   * Chooses what to send: an earlier try that may have arrived, if later messages can bring what has changed since, or
   * else the project as it is now. The message keeps the other tries.
   */
  private async chooseTry(message: ProjectPostMessage, waiting?: ApiMessage): Promise<ProjectTry> {
    const current = tryOf(message);
    const mayHaveArrived = waiting && (await this.idempotencyKeys.getById(waiting.id));
    const earlier = mayHaveArrived ? [tryOf(waiting), ...waiting.otherTries] : [];
    const sent = earlier.find(one => canBecome(one, current)) ?? current;
    const { CompanyId: _, ...body } = sent;
    const otherTries = earlier.filter(one => one !== sent);
    await this.apiMessageDbService.updateRecordByUUID(Object.assign(message, { body, otherTries }));
    return sent;
  }

  /** The server's copy of the new project. Undefined if an earlier try has created it for another company. */
  private async readMade(project: SalesProject, id: number, isUncertain: boolean): Promise<SalesProject | undefined> {
    try {
      return await this.projectDownload.getProject(project, id);
    } catch (error) {
      if (isUncertain && (error as FormattedError).status === 404) return undefined;
      throw error;
    }
  }

  private async storeSent(project: SalesProject): Promise<void> {
    // Between two attempts, a refresh may have stored the server's copy as a second project.
    await this.projectsService.delete({ filters: { tarVEXId: project.tarVEXId, isQuote: !!project.isQuote } });
    if (await this.projectsService.getById(project.id)) await this.projectsService.updateProject(project, true);
    // A project from the form in Service is stored only now: after a restart, the form must know that the server has
    // it. As a draft, it survives a refresh.
    else await this.projectsService.store(Object.assign(project, { draft: true }), true);
    await this.apiMessageDbService.delete({ filters: { entityId: project.id, apiType: 'post' } });
  }

  /**
   * Creates a customer or site and returns its server id. If an earlier try has created it with other details, those
   * stay.
   */
  private async sendNew(
    message: ApiMessage,
    read: (id: number) => Promise<string[]>,
    texts: string[],
  ): Promise<number> {
    const mayHaveArrived = await this.idempotencyKeys.getById(message.id);
    const { Id } = await this.send(message);
    const known = mayHaveArrived ? await read(Id) : [];
    if (known.length && known.join() !== texts.join())
      void this.toastService.presentToast(
        `${this.translate.instant('Already created:')} ${known.join(', ')}`,
        ToastOptions.untilClosed(),
      );
    return Id;
  }

  private async send(message: ApiMessage): Promise<ServerRecord> {
    const { response, error } = await this.apiMessageAPIService.sendMessage(message);
    if (!response) throw error;
    return response.data;
  }
}

const textsOfCustomer = (customer: Customer | null): string[] =>
  customer
    ? [customer.getFullName().trim(), customer.phone, customer.mobile, customer.altPhone, customer.email].filter(
        Boolean,
      )
    : [];

const textsOfSite = (site: Site | null): string[] =>
  site ? [site.name, site.addressDetails.address].filter(Boolean) : [];
