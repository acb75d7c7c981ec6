import { Injectable, inject } from '@angular/core';
import { SetupService } from '../../../areas/company/setup.service';
import { Customer } from '../../../areas/customers/customer';
import { Site } from '../../../areas/customers/site';
import { PricingTiersService } from '../../../areas/prices/pricing-tiers.service';
import { ProjectTaxesService } from '../../../areas/sales/project-taxes.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject, detailsOfCustomer, membershipOfCustomer } from '../../../areas/sales/sales-project';
import { EventService } from '../../../base/basics/event.service';
import { ConfigService } from '../../../base/server/config.service';
import { Companies } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';

/**
 * The job or quote that is made on `CreateProjectPage`. It is stored as a draft as soon as its site is chosen. An
 * existing project that was never sent can get another customer or site here.
 */
@Injectable()
export class NewProject {
  private readonly configService = inject(ConfigService);
  private readonly eventService = inject(EventService);
  private readonly pricingTiersService = inject(PricingTiersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly projectTaxesService = inject(ProjectTaxesService);
  private readonly setupService = inject(SetupService);
  private readonly userService = inject(UserService);

  isQuote = false;
  companyId = 0;
  /** The companies of the technician. Missing if the tenant has only one. */
  multiCompany?: Companies;
  /** Whether the company has a cost centre that the project could use. */
  defaultCostCenter = true;
  customer?: Customer | null;
  site?: Site | null;
  project?: SalesProject;
  /**
   * An existing project whose customer or site is being corrected. It already holds work, so it stays as it was until
   * both are chosen.
   */
  private corrected?: SalesProject;

  async start(corrected?: SalesProject): Promise<void> {
    const { companyId, multicompany } = await this.setupService.getCompanyDetails();
    this.multiCompany = multicompany;
    await this.setCompany(corrected?.companyId ?? companyId);
    if (!corrected) return;
    const { customerDetails: customer, isQuote, siteDetails: site } = corrected;
    Object.assign(this, { corrected, customer, isQuote, site });
  }

  /** Changes the company, and clears the customer and site, because they belong to the previous company. */
  async setCompany(companyId: number): Promise<void> {
    this.companyId = companyId;
    await this.setCustomer(null);
    this.defaultCostCenter = await this.setupService.getIsValidDefaultCostCenterId(companyId);
  }

  async setCustomer(customer?: Customer | null): Promise<void> {
    this.customer = customer;
    await this.setSite(null);
  }

  async setSite(site?: Site | null): Promise<void> {
    this.site = site;
    const { project } = this;
    if (this.corrected || (!site && !project)) return;
    this.project = await this.fill(project ?? new SalesProject());
    if (project) return this.projectsService.updateProject(project, true);
    await this.projectsService.store(this.project, true);
    this.eventService.publish('EVENT_PROJECT_CREATED');
  }

  async setTexts(texts: { description: string; notes: string }): Promise<void> {
    if (this.project) await this.projectsService.updateProject(Object.assign(this.project, texts), true);
  }

  /** Queues the project for the server. An existing project first gets its new customer and site. */
  async complete(): Promise<SalesProject> {
    const { corrected } = this;
    if (corrected) {
      await this.projectTaxesService.apply(await this.fill(corrected));
      return corrected;
    }
    const project = this.project!;
    await this.projectsService.updateProject(project);
    return project;
  }

  /** Deletes the new project if its customer, its site or a usable cost centre is missing. */
  async discardIncomplete(): Promise<void> {
    const { project } = this;
    if (!project || (this.customer && this.site && this.defaultCostCenter)) return;
    this.project = undefined;
    await this.projectsService.deleteById(project.id);
    this.eventService.publish('EVENT_PROJECT_DELETED');
  }

  /** Sets the fields of a project that depend on its company, customer and site. */
  private async fill(project: SalesProject): Promise<SalesProject> {
    const { companyId, customer, isQuote, site } = this;
    return Object.assign(project, {
      companyId,
      isQuote,
      draft: true,
      type: 'Service',
      ...detailsOfCustomer(customer, site),
      technicianTarVEXId: (await this.userService.get())?.employeeId ?? 0,
      // A membership that the customer buys with this project stays.
      ...(!project.getProjectCostCenters(null, true).length && {
        projectMembership: membershipOfCustomer(customer),
      }),
      ...(await this.getPricing(customer)),
    });
  }

  private async getPricing(customer?: Customer | null) {
    const ownerId = (await this.configService.isSharedCatalog()) ? 0 : this.companyId;
    const own = customer?.getCompanyPricingTier(ownerId);
    const tier = own
      ? await this.pricingTiersService.getBytarVEXId(own.tarVEXId)
      : (await this.pricingTiersService.getDefaultPricingTiers(this.companyId)).at(0);
    const useDefaultMaterialMarkup = own?.usePricingDefault ?? true;
    return {
      pricingTierTarVEXId: own?.tarVEXId ?? tier?.tarVEXId ?? 0,
      projectPricingTier: undefined,
      useDefaultMaterialMarkup,
      materialMarkup: (useDefaultMaterialMarkup ? tier?.markup : own?.materialMarkup) ?? 0,
    };
  }
}
