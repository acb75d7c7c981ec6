import { Injectable, inject } from '@angular/core';
import { translatable } from '../../base/basics/translatable';
import { RecordSearch } from '../../base/server/record-search';
import { Customer } from './customer';
import { Site } from './site';
import { FoundSite, SitesAPIService } from './sites-api.service';
import { SitesService } from './sites.service';

/** Finds a site of a customer. Provided by the page that shows the results. */
@Injectable()
export class SiteSearch extends RecordSearch<FoundSite | Site> {
  private readonly sitesAPIService = inject(SitesAPIService);
  private readonly sitesService = inject(SitesService);

  companyId = 0;
  customer!: Customer;
  /** The sites to choose from. Without this list, the server is asked. */
  given?: Site[];

  private stored?: Promise<Site[]>;

  /** The whole site behind a result, unless it can't be loaded now. */
  async getSite(found: FoundSite | Site): Promise<Site | undefined> {
    if (found instanceof Site) return found;
    return this.download(this.translate.instant('Loading site...'), () =>
      this.sitesAPIService.downloadSite(found.id, this.companyId),
    );
  }

  protected override isOnServer(): boolean {
    return !this.given;
  }

  protected findOnServer(term: string, page: number): Promise<FoundSite[]> {
    return this.sitesAPIService.downloadSiteList(term, page, this.customer.tarVEXId, this.companyId);
  }

  protected async findStored(term: string, from: number, count: number): Promise<Site[]> {
    return (await this.getMatching(term)).slice(from, from + count);
  }

  protected override async findUnsent(term: string): Promise<Site[]> {
    return (await this.getMatching(term.trim())).filter(({ tarVEXId }) => !tarVEXId);
  }

  protected tellNone(isTyped: boolean): void {
    if (!isTyped) this.tell(translatable('No sites found.'));
  }

  private async getMatching(term: string): Promise<Site[]> {
    const sites = this.given ?? (await (this.stored ??= this.sitesService.getCustomerSites(this.customer)));
    return sites.filter(({ name }) => name.toLowerCase().includes(term.toLowerCase()));
  }
}
