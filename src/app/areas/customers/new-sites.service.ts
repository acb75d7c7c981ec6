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

  /** Another call with the same object makes no second site. */
  async create(site: Site, zoneObj?: Zone): Promise<void> {
    // The message comes first: if only the site were stored, work for it would be sent without it.
    await this.intake.updateAndProcessApiMessageConfs({ entityObj: site, zoneObj });
    await this.sitesService.updateOrInsertBulkWithTarvexId([site]);
  }
}
