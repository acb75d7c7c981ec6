import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Contract } from './contract';
import { Site } from './site';

/** A site that a search on the server finds. */
export interface FoundSite {
  id: number;
  name: string;
}

/** Sites as the server knows them at the moment. Nothing of this is stored. */
@Injectable({ providedIn: 'root' })
export class SitesAPIService {
  private readonly api = inject(APIService);
  private readonly userService = inject(UserService);

  /** Gives a page of 20 results. Pages count from 1. */
  async downloadSiteList(
    searchText: string,
    page: number,
    customerId: number,
    companyId: number,
  ): Promise<FoundSite[]> {
    const module = await this.userService.getCurrentModuleName();
    const search = `clientID=${encodeURIComponent(customerId)}&search=${encodeURIComponent(searchText)}`;
    return this.api.get(`companies/${companyId}/searchSites/?${search}&loadPage=${page}&module=${module}`);
  }

  /** Gives null if the server doesn't send the site. */
  async downloadSite(siteId: number, companyId: number): Promise<Site | null> {
    const module = await this.userService.getCurrentModuleName();
    const route = `companies/${companyId}/sites/${encodeURIComponent(siteId)}?module=${module}`;
    const record = await this.api.get<ServerRecord | null>(route).catch(() => null);
    return record && fromServer(Site, record);
  }

  async downloadSiteContracts(companyId: number, siteId: number): Promise<Contract[]> {
    return (await this.downloadSite(siteId, companyId))?.contracts ?? [];
  }
}
