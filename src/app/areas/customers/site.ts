import { list, local, model, modelOf, number, text, uuid, value } from '../../base/store/model';
import { Address } from './address';
import { Contract } from './contract';

export class Site extends model({
  id: uuid(),
  /** The local id of the customer for whom the site was made on this device. */
  newCustomerId: local(''),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  name: text('Name'),
  /** The server's ids of the customers that the site belongs to. */
  clientIds: list<number>('ClientIds'),
  /** The server's id of the zone, or its local id if the site was made on the device. */
  zoneId: value<number | string>('ZoneId', 0),
  phone: text('WorkPhone'),
  mobile: text('MobilePhone'),
  primaryContact: text('PrimaryContact'),
  email: text('Email'),
  contracts: list<Contract>('SiteContracts'),
  siteNotes: text('SiteNotes'),
  /** In a message, the site notes as they were before the change. */
  earlierText: local<string>(),
  addressDetails: modelOf('Address', Address),
  billingAddressDetails: modelOf('BillingAddress', Address),
  itemTaxCodeTarVEXId: number('PartTaxCodeId'),
  labourTaxCodeTarVEXId: number('LabourTaxCodeId'),
  moduleName: local('SA').notRestored(),
  isQuote: local<boolean>(),
}) {}
