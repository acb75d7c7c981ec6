import { formatDate } from '../../base/basics/dates';
import { flag, list, listOf, local, model, modelOf, number, text, uuid, value } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { Address } from './address';
import { Contract } from './contract';
import { CustomerContactLists } from './customer-contact-lists';
import { CustomerLabourRate } from './customer-labour-rate';
import { CustomerPricingTier } from './customer-pricing-tier';

interface ActiveMembership {
  tarVEXId: number;
  name: string;
  /** The discount in percent. */
  discount: number;
  expiryDate: string;
}

export class Customer extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  givenName: text('GivenName'),
  familyName: text('FamilyName'),
  companyName: text('CompanyName'),
  isSiteAvailable: flag('IsSitesAvailable'),
  email: text('Email'),
  phone: text('Phone'),
  altPhone: text('AltPhone'),
  mobile: text('Mobile'),
  isCompany: flag('IsCompany'),
  archived: flag('Archived'),
  itemTaxCodeTarVEXId: number('PartTaxCodeId'),
  labourTaxCodeTarVEXId: number('LabourTaxCodeId'),
  /** The cost centre that new work for the customer starts with. */
  serviceJobCostCenterId: number('ServiceJobCostCenterId'),
  isPONumberRequired: flag('IsPONumberRequired'),
  serviceFeeID: number('ServiceFeeID').as('ServiceFeeId'),
  /** Whether the office accepts no new work for the customer. */
  isOnStop: flag('IsOnStop'),
  contracts: list<Contract>('Contracts'),
  /** The name by which customers are sorted and searched. */
  customerFullName: local(''),
  /** The current membership of the customer, or an empty record. */
  activeMembership: value<Partial<ActiveMembership>>('ActiveMembership', {}),
  addressDetails: modelOf('Address', Address),
  labourRates: listOf('LabourRates', CustomerLabourRate),
  pricingTiers: listOf('PricingTiers', CustomerPricingTier),
  contacts: listOf('Contacts', CustomerContactLists),
  /** The contract that a new project for the customer is made under. */
  contractId: local<number>(),
  moduleName: local('SA').notRestored(),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    this.activeMembership = this.renameInterfaceKey(this.mapInterface(this.activeMembership ?? {}), { id: 'tarVEXId' });
    this.updateCompanyFullName();
  }

  getFullName(): string {
    return this.isCompany ? this.companyName : [this.givenName, this.familyName].join(' ');
  }

  updateCompanyFullName(): void {
    this.customerFullName = this.getFullName();
  }

  getCompanyPricingTier(companyId: number): CustomerPricingTier | undefined {
    return this.pricingTiers.find(tier => tier.companyId === companyId);
  }

  hasValidMembership(): boolean {
    return (this.activeMembership.expiryDate ?? '') >= formatDate();
  }
}
