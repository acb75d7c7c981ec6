import { Injectable, inject } from '@angular/core';
import { APIService, SILENT } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { PricingTier } from '../prices/pricing-tier';
import { PricingTiersService } from '../prices/pricing-tiers.service';
import { SalesProject } from './sales-project';

/** Single jobs and quotes with their prices, as the server has them at the moment. */
@Injectable({ providedIn: 'root' })
export class SalesProjectDownloadService {
  private readonly api = inject(APIService);
  private readonly pricingTiersService = inject(PricingTiersService);

  async getProject({ companyId, isQuote }: SalesProject, tarVEXId: number): Promise<SalesProject> {
    const [kind, module] = isQuote ? ['quotes', 'QS'] : ['jobs', 'IV'];
    const record = await this.api.get<ServerRecord>(
      `companies/${companyId}/${kind}/${tarVEXId}?module=${module}&appVersion=${UserService.appVersion}`,
      SILENT,
    );
    return this.read(record, !!isQuote);
  }

  /** Makes the project from a record that the caller has already read from the server. */
  async read(record: ServerRecord, isQuote: boolean): Promise<SalesProject> {
    return saleOf(record, isQuote, await this.pricingTiersService.get());
  }
}

/**
 * Takes over what is sold, and what is written about it, from the server's copy. The other fields may be missing there.
 */
export function takeCopy(project: SalesProject, copy: SalesProject): void {
  const { description, isDiscountFeeApplied, known, notes, projectMembership, sections } = copy;
  const { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId } = copy;
  const taxes = { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId };
  Object.assign(project, taxes, { description, isDiscountFeeApplied, known, notes, projectMembership, sections });
}

/**
 * Makes the project of a server record, with the markup of its pricing tier. The options that the customer has taken so
 * far are selected.
 */
export function saleOf(record: ServerRecord, isQuote: boolean, pricingTiers: PricingTier[]): SalesProject {
  const project = Object.assign(fromServer(SalesProject, record), { isQuote, draft: false });
  project.setSelectedCostCenters();
  const tier = pricingTiers.find(({ tarVEXId }) => tarVEXId === project.pricingTierTarVEXId);
  if (project.useDefaultMaterialMarkup && tier) project.materialMarkup = tier.markup;
  return project;
}
