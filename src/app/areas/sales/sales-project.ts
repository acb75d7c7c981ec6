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
  /** Percent. */
  discount: number;
  isMembershipApplied: boolean;
}

/** What the customer says to a quote. */
interface QuoteAcceptance {
  /** What he accepts. It counts only for that: see `isAccepted`. */
  sale?: SignedSale;
  /** As it was typed, until the server has it. */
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

/** The customer's own, as long as it is valid. */
export function membershipOfCustomer(customer?: Customer | null): ProjectMembership {
  const { tarVEXId = 0, discount = 0 } = customer?.hasValidMembership() ? customer.activeMembership : {};
  return { tarVEXId, discount, isMembershipApplied: !!tarVEXId };
}

/** What a new project has of those whom it is for. It is taxed as the site says, or else the customer. */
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

/** A job or quote with its prices. */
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
    /** The markup is that of the pricing tier. */
    useDefaultMaterialMarkup: flag('UseDefaultMaterialMarkup', true),
    /** Percent. */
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
    /** It counts only for that: see `signatureOf`. */
    signed: local<SignedSale>(),
    /** Of a quote in Service. */
    acceptance: local<QuoteAcceptance>(),
    isDiscountFeeApplied: flag('IsDiscountFeeApplied'),
    customerDetails: modelOf(customerOf, Customer, null),
    siteDetails: modelOf('SiteDetails', Site, null),
    schedules: listOf('Schedules', ProjectSchedule),
    sections: listOf('Sections', ProjectSection),
    isQuote: local<boolean>(),
    /** As the server had it when it sent this copy, with what it has heard since. */
    known: local<KnownSale>(),
    /** The office has deleted it, or an option of it, and the changes can't be sent. */
    isGone: local(false),
    /** The server lacks something of it. */
    draft: local<boolean>(),
    /** Local ids. */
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
    // A record without its customer or site says nothing about them.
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

  /** Looked up once; none where that fails. */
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

  /** Of all sections. An argument that is given picks those for which it is true, or false. */
  getProjectCostCenters(selected?: boolean | null, membership?: boolean | null): CostCenter[] {
    return this.sections
      .flatMap(({ costCenters }) => costCenters)
      .filter(({ isSelected }) => (selected ?? isSelected) === isSelected)
      .filter(({ isMembership }) => !(membership ?? isMembership) === !isMembership);
  }

  /** The stored totals of the cost centres have their discount already, also one that the office has given. */
  getProjectTotals(selected?: boolean | null, useStoredTotals = false): ProjectTotals {
    const isStored = useStoredTotals || this.isDiscountFeeApplied;
    const sum = { subTotal: 0, subTotalInc: 0, totalSavings: 0, totalSavingsInc: 0 };
    for (const costCenter of this.getProjectCostCenters(selected)) {
      const { taxExc, taxInc } = isStored ? costCenter.totals : costCenter.getItemsTotals();
      sum.subTotal += taxExc;
      sum.subTotalInc += taxInc;
      if (isStored) continue;
      // To the cent, as each cost centre shows it: the customer adds them up.
      const discounted = costCenter.getItemsTotals(this.getMembershipDiscount());
      sum.totalSavings += taxExc - discounted.taxExc;
      sum.totalSavingsInc += taxInc - discounted.taxInc;
    }
    return { ...sum, total: sum.subTotal - sum.totalSavings, totalInc: sum.subTotalInc - sum.totalSavingsInc };
  }

  /** Percent. */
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
   * Of one cost centre or all. Those of a quote in the service module come from the server: `skip` leaves them. So do those
   * with a discount of the office, until a line changes.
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

  /** Of a quote, the customer chooses the optional ones. */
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
