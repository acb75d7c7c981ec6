import { Injectable, inject } from '@angular/core';
import { EntityType } from '../../base/basics/entity-type';
import { LogService } from '../../base/basics/log.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageAPIService } from '../../base/queue/api-message-api.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { UNSETTLED } from '../../base/server/api-failure.service';
import { ErrorCode } from '../../base/server/api-message-error.service';
import { FormattedError } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { ServerRecord } from '../../base/store/server-record';
import { takeLineIds } from './answered-ids';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { PROJECT, SaleRecord, addKnown, fieldsWithoutPictures, recordsOf } from './known-sale';
import { stockItemOf } from './price-book-lines';
import { ProjectsService } from './project.service';
import { isDifferent } from './sale-changes';
import { linesOf } from './sale-lines';
import { SalesProject } from './sales-project';
import { SalesProjectDownloadService } from './sales-project-download.service';

const PROJECT_NOT_FOUND = [ErrorCode.jobNotFound, ErrorCode.quoteNotFound, ErrorCode.projectNotFound];

export interface ChangeChoice {
  /**
   * Stops at the first change that is refused. The later ones stay on this device, where they can still be discarded.
   */
  untilFailure?: boolean;
}

/** Sends what was changed of a project that the server has. */
@Injectable({ providedIn: 'root' })
export class ProjectChangesService {
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly logService = inject(LogService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly projectsService = inject(ProjectsService);

  /**
   * Sends changes until the server has everything, because an answer may lead to another change. A refused change
   * doesn't hold back the others unless `untilFailure` is set. At the end, the first failure is thrown.
   */
  async send(project: SalesProject, { untilFailure }: ChangeChoice = {}): Promise<void> {
    const failures: unknown[] = [];
    const failed = new Set<string>();
    let current: Promise<SaleRecord[]> | undefined;
    const readCurrent = () => (current ??= this.readCurrent(project));
    for (;;) {
      const message = (await this.projectsService.queueChanges(project)).find(({ id }) => !failed.has(id));
      if (!message) break;
      try {
        await this.sendChange(project, message, readCurrent);
      } catch (error) {
        const refusal = error as FormattedError;
        // The server's error doesn't name the option, and a quote may have thirty of them. So its name is added here.
        if (refusal.status === 422 && refusal.errorCode < ErrorCode.firstAboutProject)
          refusal.about = nameOf(message, project, deletedByOffice(refusal) === 'line');
        failures.push(refusal);
        failed.add(message.id);
        if (untilFailure || UNSETTLED.includes(refusal.status ?? 0)) break;
      }
    }
    if (failures.length) throw failures[0];
  }

  /**
   * Sends one message. It stays in the queue until everything that follows from its answer is stored, in case the app
   * ends before.
   */
  private async sendChange(
    project: SalesProject,
    message: ApiMessage,
    readCurrent: () => Promise<SaleRecord[]>,
  ): Promise<void> {
    const { inFlight } = this.apiMessageDbService;
    inFlight.add(message.id);
    try {
      // The message that created the project is not sent again: the project has its server id, so the answer was
      // stored, and the app ended before the message was removed.
      if (!(message.isPostMessage() && message.entityType === 'project'))
        await this.settle(project, message, readCurrent);
      await this.apiMessageDbService.deleteById(message.id);
      this.idempotencyKeys.deleteIdempotencyKey$(message.id);
    } finally {
      inFlight.delete(message.id);
    }
  }

  private async settle(
    project: SalesProject,
    message: ApiMessage,
    readCurrent: () => Promise<SaleRecord[]>,
  ): Promise<void> {
    const isDeletion = message.isDeleteMessage();
    // A deletion has no idempotency key. Its count of attempts shows later that it may have arrived.
    if (isDeletion) await this.apiMessageDbService.prepare(Object.assign(message, { syncAttempts: 1 }));
    const now = message.isPatchMessage() ? findSame(project, message, await readCurrent()) : undefined;
    const body = now ? withOthers(project, message, now) : message.body;
    const { response, error } = await this.apiMessageAPIService.sendMessage(message, body as object);
    if (error && !(isDeletion && isGone(error))) {
      if (isDeletion && !UNSETTLED.includes(error.status ?? 0))
        await this.apiMessageDbService.prepare(Object.assign(message, { syncAttempts: 0 }));
      throw error;
    }
    if (message.isPostMessage()) await this.takeId(project, message, response!.data['Id']);
    else if (isDeletion) forget(project, message.entityId);
    else {
      learn(project, message);
      // `now` holds what the server has, and the next change to the same record is merged with it.
      Object.assign(now ?? {}, body);
    }
    await this.projectsService.updateProject(project, true);
  }

  /**
   * Gives a new record its id from the server. A record that was changed after it was sent gets none: it will be
   * created again, and the first one deleted on the server.
   */
  private async takeId(project: SalesProject, message: ApiMessage, tarVEXId: number): Promise<void> {
    const { entityId: id, entityType, entityParentTwoId: option } = message;
    const costCenter = project.getProjectCostCenters().find(one => one.id === (option || id));
    const record = option ? costCenter && linesOf(costCenter).find(line => line.id === id) : costCenter;
    if (record?.tarVEXId === tarVEXId) return;
    const section =
      project.sections.find(({ costCenters }) => costCenters.some(one => one === costCenter)) ??
      project.sections.find(({ isVariation }) => !isVariation);
    const change = { projectObj: project, ...(option && { costCenterObj: costCenter }) };
    const [current] = record ? await this.apiMessageService.makeMessages({ ...change, entityObj: record }) : [];
    if (!record || !current?.saysTheSame(message)) {
      const place = option ? { option } : { section: section?.tarVEXId };
      project.known![crypto.randomUUID()] = { ...place, kind: entityType as EntityType, tarVEXId, fields: {} };
      return;
    }
    const hasNewLines = record === costCenter && linesOf(costCenter).length > 0;
    const copy = hasNewLines && (await this.projectDownload.getProject(project, project.tarVEXId));
    Object.assign(record, { tarVEXId, ...(record === costCenter && { sectionID: section?.tarVEXId }) });
    if (copy) takeLineIds(project, copy);
    addKnown(project, [id]);
  }

  private async readCurrent(project: SalesProject): Promise<SaleRecord[]> {
    try {
      return recordsOf(await this.projectDownload.getProject(project, project.tarVEXId));
    } catch (error) {
      this.logService.err('A sale is sent as it is known here', error);
      return [];
    }
  }
}

const knownOf = ({ known }: SalesProject, { entityId, entityType }: ApiMessage) =>
  known?.[entityType === 'project' ? PROJECT : entityId];

function findSame(project: SalesProject, message: ApiMessage, current: SaleRecord[]): ServerRecord | undefined {
  const own = knownOf(project, message);
  return current.find(({ kind, tarVEXId }) => kind === own?.kind && tarVEXId === own.tarVEXId)?.fields;
}

/**
 * The body of a change. It names all fields of its record. Those that weren't changed here get the server's present
 * values, so that the work of the office isn't undone.
 */
function withOthers(project: SalesProject, message: ApiMessage, now: ServerRecord): object {
  const own = knownOf(project, message);
  const isLeftAlone = ([name, value]: [string, unknown]) => name in now && !isDifferent({ [name]: value }, own?.fields);
  return Object.fromEntries(
    Object.entries(message.body as object).map(field => (isLeftAlone(field) ? [field[0], now[field[0]]] : field)),
  );
}

/** Notes that the server now has the fields of this message. */
function learn(project: SalesProject, message: ApiMessage): void {
  const own = knownOf(project, message);
  if (own) own.fields = { ...own.fields, ...fieldsWithoutPictures(message.body as object) };
}

/**
 * Forgets the server ids of a deleted record and its lines. If the customer takes the option after all, it is created
 * again.
 */
function forget(project: SalesProject, id: string): void {
  const known = project.known ?? {};
  for (const [key, { option }] of Object.entries(known)) if (key === id || option === id) delete known[key];
  const costCenter = project.getProjectCostCenters().find(one => one.id === id);
  if (costCenter) for (const record of [costCenter, ...linesOf(costCenter)]) record.tarVEXId = 0;
}

/** The name of the option that a message is about, followed by that of its line if `withLine` is set. */
function nameOf({ entityId, entityParentTwoId }: ApiMessage, project: SalesProject, withLine: boolean): string {
  const option = project.getProjectCostCenters().find(({ id }) => id === entityId || id === entityParentTwoId);
  const line = withLine && option && linesOf(option).find(({ id }) => id === entityId);
  const isPart = line instanceof CostCenterCatalogItem || line instanceof CostCenterPrebuildItem;
  const name = isPart ? stockItemOf(line).name : line instanceof CostCenterOneOffItem && line.description;
  return [option?.name, name].filter(Boolean).join(', ');
}

/**
 * What the office has deleted of a sale that was changed here, according to the server's error. Nothing if the error
 * has another reason.
 */
export function deletedByOffice(error: unknown): 'line' | 'option' | 'project' | undefined {
  const { status, errorCode = 0 }: Partial<FormattedError> = Object(error);
  if (errorCode >= ErrorCode.firstAboutLine && errorCode < ErrorCode.firstAboutProject)
    return errorCode < ErrorCode.firstAboutOption ? 'line' : 'option';
  return status === 404 || PROJECT_NOT_FOUND.includes(errorCode) ? 'project' : undefined;
}

/**
 * Whether the record of a deletion no longer exists on the server. An earlier attempt whose answer got lost may have
 * deleted it.
 */
const isGone = ({ status, errorCode }: FormattedError) =>
  status === 404 || (errorCode >= ErrorCode.firstAboutLine && errorCode < ErrorCode.firstAboutProject);
