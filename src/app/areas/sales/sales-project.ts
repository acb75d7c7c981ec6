import { TIME_STAMP, formatDate } from '../../base/basics/dates';
import { flag, listOf, local, model, modelOf, number, text, uuid, value } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { TableService } from '../../base/store/table.service';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { LabourRate } from '../prices/labour-rate';
import { PricingTier } from '../prices/pricing-tier';
import { CostCenter } from './cost-center';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { KnownSale, knownOf, recordsOf } from './known-sale';
import { ProjectSchedule } from './project-schedule';
import { ProjectScheduleBlock } from './project-schedule-block';
import { ProjectSection } from './project-section';
import type { SignedSale } from './signed-sale';

/** The membership that reduces the prices of a project. */
interface ProjectMembership {
  tarVEXId: number;
  /** The discount in percent. */
  discount: number;
  isMembershipApplied: boolean;
}

/** The customer's answer to a quote in Service. */
interface QuoteAcceptance {
  /** What the customer accepts. If the quote has changed since, he hasn't accepted it: see `isAccepted`. */
  sale?: SignedSale;
  /** The order number that was typed in, kept until the server has it. */
  orderNo?: string;
}

interface ProjectTotals {
  subTotal: number;
  subTotalInc: number;
  totalSavings: number;
  totalSavingsInc: number;
  total: number;
  totalInc: number;
}

const membershipOf = ({
  MembershipId: tarVEXId = 0,
  MembershipDiscount: discount = 0,
  IsMembershipApplied: isMembershipApplied = false,
}: ServerRecord): ProjectMembership => ({ tarVEXId, discount, isMembershipApplied });

export function membershipOfCustomer(customer?: Customer | null): ProjectMembership {
  const { tarVEXId = 0, discount = 0 } = customer?.hasValidMembership() ? customer.activeMembership : {};
  return { tarVEXId, discount, isMembershipApplied: !!tarVEXId };
}

/** The fields that a new project takes from its customer and site. */
export function detailsOfCustomer(customer?: Customer | null, site?: Site | null) {
  const taxCodeOf = (code: 'itemTaxCodeTarVEXId' | 'labourTaxCodeTarVEXId') =>
    site && customer ? (site[code] < 1 ? customer[code] : site[code]) : -1;
  return {
    customerId: customer?.id ?? '',
    customerDetails: customer ?? null,
    siteId: site?.id ?? '',
    siteDetails: site ?? null,
    itemTaxCodeTarVEXId: taxCodeOf('itemTaxCodeTarVEXId'),
    labourTaxCodeTarVEXId: taxCodeOf('labourTaxCodeTarVEXId'),
  };
}

const customerOf = ({ CustomerDetails, CompanyCustomerDetails }: ServerRecord): unknown =>
  Object.keys(CustomerDetails ?? {}).length ? CustomerDetails : CompanyCustomerDetails;

const now = () => formatDate(null, TIME_STAMP);

/** A job or quote with its prices, as Sales has it. Timesheet and Service have it as a `ProjectTS`. */
export class SalesProject extends model(
  {
    id: uuid(),
    tarVEXId: number('Id'),
    companyId: number('CompanyId'),
    description: text('Description'),
    notes: text('Notes'),
    dateCreated: value('DateIssued', now),
    lastModifiedDate: local(now),
    dueDate: text('DueDate'),
    technicianTarVEXId: number('TechnicianId'),
    type: text('Type'),
    /** Whether `materialMarkup` is that of the pricing tier. */
    useDefaultMaterialMarkup: flag('UseDefaultMaterialMarkup', true),
    /** The markup on materials, in percent. */
    materialMarkup: number('MaterialMarkup'),
    projectMembership: value(membershipOf, () => membershipOf({})),
    pricingTierTarVEXId: number('PricingTierId'),
    itemTaxCodeTarVEXId: number('ItemTaxCodeId'),
    labourTaxCodeTarVEXId: number('LabourTaxCodeId'),
    orderNo: text('OrderNo'),
    requestNo: text('RequestNo'),
    projectManagerName: text('ProjectManager.Name'),
    projectManagerMobile: text('ProjectManager.PrimaryContact.CellPhone'),
    salesPersonName: text('Salesperson.Name'),
    salesPersonMobile: text('Salesperson.PrimaryContact.CellPhone'),
    salesPersonPhone: text('Salesperson.PrimaryContact.WorkPhone'),
    salesPersonEmail: text('Salesperson.PrimaryContact.Email'),
    primaryContact: text('PrimaryContact'),
    primaryContactEmail: text('PrimaryContactEmail'),
    primaryContactPhone: text('PrimaryContactPhone'),
    primaryContactMobile: text('PrimaryContactMobile'),
    siteContact: text('SiteContact'),
    siteContactEmail: text('SiteContactEmail'),
    siteContactPhone: text('SiteContactPhone'),
    siteContactMobile: text('SiteContactMobile'),
    status: text('Status.Name'),
    tags: value<unknown>('Tags', ''),
    /** A PNG image as a data URL. */
    signature: local(''),
    /**
     * What the customer has signed. If the project has changed since, the signature doesn't count: see `signatureOf`.
     */
    signed: local<SignedSale>(),
    /** What the customer has accepted of a quote in Service. */
    acceptance: local<QuoteAcceptance>(),
    isDiscountFeeApplied: flag('IsDiscountFeeApplied'),
    customerDetails: modelOf(customerOf, Customer, null),
    siteDetails: modelOf('SiteDetails', Site, null),
    schedules: listOf('Schedules', ProjectSchedule),
    sections: listOf('Sections', ProjectSection),
    isQuote: local<boolean>(),
    /** What the server is known to have: the project as it was downloaded, with the changes that have arrived since. */
    known: local<KnownSale>(),
    /** Whether the office has deleted the project, so that its changes can't be sent. */
    isGone: local(false),
    /** Whether the server lacks something of the project. A refresh leaves drafts alone. */
    draft: local<boolean>(),
    /** The phone's own ids of the customer and the site. */
    customerId: local<string>(),
    siteId: local<string>(),
    salesPersonId: local<number>(),
    serviceFeeId: local<number>(),
    moduleName: local('SA'),
    projectPricingTier: local<PricingTier>().as('ProjectPricingtier').notRestored(),
  },
  'setPricingTierTarVEXId',
  'getProjectPricingtier',
) {
  override mapAPIData(record?: ServerRecord): void {
    // If the record has no customer or site, the project keeps those that it has.
    const { customerDetails = null, siteDetails = null } = this;
    super.mapAPIData(record);
    this.customerDetails ??= customerDetails;
    this.siteDetails ??= siteDetails;
    this.known = knownOf(recordsOf(this, true).filter(({ tarVEXId }) => tarVEXId));
  }

  getCustomerName(): string {
    return this.customerDetails?.companyName ?? '';
  }

  setPricingTierTarVEXId(id: number): void {
    this.pricingTierTarVEXId = id;
    this.projectPricingTier = undefined;
  }

  /** Reads the pricing tier of the project, and keeps it for the next call. Returns nothing if it can't be read. */
  async getProjectPricingtier(
    pricingTiers: Pick<TableService<PricingTier>, 'getBytarVEXId'>,
  ): Promise<PricingTier | undefined> {
    if (this.projectPricingTier) return this.projectPricingTier;
    const id = this.pricingTierTarVEXId;
    const tier = await pricingTiers.getBytarVEXId(id).catch(() => undefined);
    // Meanwhile the project may have changed to another tier.
    if (id !== this.pricingTierTarVEXId) return this.getProjectPricingtier(pricingTiers);
    return (this.projectPricingTier = tier);
  }

  getProjectCostCenters(selected?: boolean | null, membership?: boolean | null): CostCenter[] {
    return this.sections
      .flatMap(({ costCenters }) => costCenters)
      .filter(({ isSelected }) => (selected ?? isSelected) === isSelected)
      .filter(({ isMembership }) => !(membership ?? isMembership) === !isMembership);
  }

  /** Adds up the cost centres. Their stored totals already include a discount that the office has given. */
  getProjectTotals(selected?: boolean | null, useStoredTotals = false): ProjectTotals {
    const isStored = useStoredTotals || this.isDiscountFeeApplied;
    const sum = { subTotal: 0, subTotalInc: 0, totalSavings: 0, totalSavingsInc: 0 };
    for (const costCenter of this.getProjectCostCenters(selected)) {
      const { taxExc, taxInc } = isStored ? costCenter.totals : costCenter.getItemsTotals();
      sum.subTotal += taxExc;
      sum.subTotalInc += taxInc;
      if (isStored) continue;
      // Rounded for each cost centre as it is shown, so that the customer gets the same sum.
      const discounted = costCenter.getItemsTotals(this.getMembershipDiscount());
      sum.totalSavings += taxExc - discounted.taxExc;
      sum.totalSavingsInc += taxInc - discounted.taxInc;
    }
    return { ...sum, total: sum.subTotal - sum.totalSavings, totalInc: sum.subTotalInc - sum.totalSavingsInc };
  }

  /** The total discount in percent. That is the discount of the membership, because the discount fee is always 0. */
  getFullDiscount(): number {
    return this.getMembershipDiscount() + this.getDiscountFee();
  }

  getMembershipDiscount(): number {
    return this.projectMembership?.isMembershipApplied ? this.projectMembership.discount : 0;
  }

  getDiscountFee(): number {
    return 0;
  }

  /**
   * `skip` is for a quote in Service, whose totals come from the server. Totals with a discount of the office also
   * stay, until a line is changed.
   */
  updateCostCentersTotals(costCenter?: CostCenter | null, skip = false): void {
    if (skip || (!costCenter && this.isDiscountFeeApplied)) return;
    for (const each of costCenter ? [costCenter] : this.getProjectCostCenters())
      each.updateTotals(this.getMembershipDiscount(), this.getDiscountFee());
  }

  /** Puts the cost centre in the place of the one with its local id. */
  updateCostCenter(costCenter: CostCenter): void {
    for (const section of this.sections)
      section.costCenters = section.costCenters.map(each => (each.id === costCenter.id ? costCenter : each));
  }

  deleteCostCenter(id: string): void {
    for (const section of this.sections) section.costCenters = section.costCenters.filter(each => each.id !== id);
  }

  deleteMembershipCostCenters(): CostCenter[] {
    const deleted = this.getProjectCostCenters(null, true);
    for (const { id } of deleted) this.deleteCostCenter(id);
    return deleted;
  }

  /**
   * Selects all cost centres of a job, but only the primary ones of a quote. The customer chooses the optional ones.
   */
  setSelectedCostCenters(): void {
    for (const costCenter of this.getProjectCostCenters())
      costCenter.isSelected = !this.isQuote || costCenter.type === 'Primary';
  }

  /** The first labour of a new cost centre. With `perCompany` only rates of that company count. */
  getDefaultCostCenterLabourRate(
    customer: Customer | null | undefined,
    labourRates: LabourRate[],
    perCompany: boolean,
    companyId: number,
  ): CostCenterLabourItem | undefined {
    const counts = (rate?: LabourRate) => !perCompany || rate?.companyId === companyId;
    const rate =
      customer?.labourRates.find(
        ({ isDefault, tarVEXId }) => isDefault && counts(labourRates.find(each => each.tarVEXId === tarVEXId)),
      ) ?? labourRates.find(each => each.isDefault && !each.isRemoved && counts(each));
    return rate && CostCenterLabourItem.of(rate);
  }

  getScheduledTimeInfo(schedule = 0, block = 0): ProjectScheduleBlock {
    return this.schedules[schedule]?.scheduleBlocks[block] ?? new ProjectScheduleBlock();
  }
}
