import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageAPIService } from '../../base/queue/api-message-api.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { UNSETTLED } from '../../base/server/api-failure.service';
import { APIService, FormattedError } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { linesOf, takeLineIds } from './answered-ids';
import { ProjectsService } from './project.service';
import { SalesProjectDownloadService } from './sales-project-download.service';
import { SalesProject } from './sales-project';

/** The first of the codes that are about the whole job or quote. */
const PROJECT_REFUSED = 211;

export interface ChangeChoice {
  /** Only what was done in this module. */
  moduleName?: string;
  /** What follows a refusal stays here, too, and can still be dropped. */
  untilFailure?: boolean;
}

/** Sends what was changed of a project that the server has. */
@Injectable({ providedIn: 'root' })
export class ProjectChangesService {
  private readonly api = inject(APIService);
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly projectDownload = inject(SalesProjectDownloadService);
  private readonly projectsService = inject(ProjectsService);

  /** In the order in which it was done. Unless asked for, a change that is refused doesn't hold back the others. */
  async send(project: SalesProject, { moduleName, untilFailure }: ChangeChoice = {}): Promise<void> {
    const failures: unknown[] = [];
    for (const message of await this.apiMessageService.getProjectMessages(project, true)) {
      if (moduleName && message.moduleName !== moduleName) continue;
      try {
        await this.sendChange(project, message);
      } catch (error) {
        const refusal = error as FormattedError;
        // Of a quote with thirty options, the server doesn't say which one it means.
        if (refusal.status === 422 && refusal.errorCode < PROJECT_REFUSED)
          refusal.about = optionOf(message, project)?.name;
        failures.push(refusal);
        if (untilFailure || UNSETTLED.includes(refusal.status ?? 0)) break;
      }
    }
    if (failures.length) throw failures[0];
  }

  /** It stays queued until all that its answer brings is stored: sent again, it gets the same answer. */
  private async sendChange(project: SalesProject, message: ApiMessage): Promise<void> {
    // Of what was deleted before the server ever gave it an id, the creation has told the rest.
    if (!message.isDeleteMessage() || message.isRecordOnServer()) {
      const { response, error } = await this.apiMessageAPIService.sendMessage(message);
      if (error && !(message.isDeleteMessage() && isGone(error))) throw error;
      if (message.isPostMessage()) await this.takeId(project, message, response!.data['Id']);
    }
    await this.apiMessageDbService.deleteById(message.id);
    this.idempotencyKeys.deleteIdempotencyKey$(message.id);
  }

  private async takeId(project: SalesProject, message: ApiMessage, tarVEXId: number): Promise<void> {
    const { id, entityId } = message;
    const others = await this.apiMessageDbService.get({ filters: { entityId } });
    // Its first answer got lost, and it was changed or deleted since: what follows says what becomes of it.
    if (others.some(other => other.id !== id && !other.isRecordOnServer()))
      return this.delete(message.buildFullURL().replace('/?', `/${tarVEXId}?`));

    const costCenters = project.getProjectCostCenters();
    const costCenter = costCenters.find(one => one.id === entityId);
    if (costCenter) {
      const known = linesOf(costCenter).length && (await this.projectDownload.getProject(project, project.tarVEXId));
      const section = project.sections.find(({ costCenters }) => costCenters.includes(costCenter));
      Object.assign(costCenter, { tarVEXId, sectionID: section?.tarVEXId });
      if (known) takeLineIds(project, known);
    }
    const line = costCenters.flatMap(linesOf).find(one => one.id === entityId);
    if (line) line.tarVEXId = tarVEXId;
    await this.projectsService.updateProject(project, true);
  }

  private async delete(url: string): Promise<void> {
    try {
      await this.api.delete(url, { throwFullError: true, skipOfflineAlert: true });
    } catch (error) {
      if (!isGone(error as FormattedError)) throw error;
    }
  }
}

const optionOf = ({ entityId, entityParentTwoId }: ApiMessage, project: SalesProject) =>
  project.getProjectCostCenters().find(({ id }) => id === entityId || id === entityParentTwoId);

/** What is to be deleted may be gone already, by an attempt whose answer got lost. */
const isGone = ({ status, errorCode }: FormattedError) =>
  status === 404 || (errorCode > 200 && errorCode < PROJECT_REFUSED);
