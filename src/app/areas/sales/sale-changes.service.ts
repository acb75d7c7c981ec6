import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { KnownSale, PROJECT, knownOf, recordsOf } from './known-sale';
import { changesOf } from './sale-changes';
import { SalesProject } from './sales-project';

/** Keeps the queue in step with what the server lacks of the sales. */
@Injectable({ providedIn: 'root' })
export class SaleChangesService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);

  /**
   * Queues what the server lacks of a project. Returns all of its waiting messages, in the order in which they must be
   * sent.
   */
  async queue(project: SalesProject, readStored: () => Promise<SalesProject | undefined>): Promise<ApiMessage[]> {
    if (project.tarVEXId > 0) project.known ??= await this.readKnown((await readStored()) ?? project);
    const messages = await this.apiMessageService.makeMessages(changesOf(project));
    return this.apiMessageDbService.replaceOfProject(project.id, messages);
  }

  /**
   * What the server has of a project that an older version of the app stored without `known`. Only records with a
   * queued message count as changed.
   */
  private async readKnown(stored: SalesProject): Promise<KnownSale> {
    const known = knownOf(recordsOf(stored).filter(({ tarVEXId }) => tarVEXId));
    for (const message of await this.apiMessageService.getProjectMessages(stored, true)) {
      const { entityId, entityType, entityParentTwoId: option, entity } = message;
      if (!entityType || !entity?.tarVEXId) continue;
      const key = entityType === 'project' ? PROJECT : entityId;
      const place = option ? { option } : { section: entity.entityObj['sectionID'] };
      known[key] = { ...place, ...known[key], kind: entityType, tarVEXId: entity.tarVEXId, fields: {} };
    }
    return known;
  }
}
