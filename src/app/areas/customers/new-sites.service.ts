import { Injectable, inject } from '@angular/core';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { Site } from './site';
import { SitesService } from './sites.service';
import { Zone } from './zone';

/** Makes sites on the device. The server learns of them with the first project that they are for. */
@Injectable({ providedIn: 'root' })
export class NewSitesService {
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly sitesService = inject(SitesService);

  /** Whoever tries again with the same object makes no second one. */
  async create(site: Site, zoneObj?: Zone): Promise<void> {
    // The message first: work for a site that has none would be sent without it.
    await this.intake.updateAndProcessApiMessageConfs({ entityObj: site, zoneObj });
    await this.sitesService.updateOrInsertBulkWithTarvexId([site]);
  }
}
