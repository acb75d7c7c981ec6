/*
 * Turns the server's record of a job or quote into one flat project object. Keys with dots, such
 * as `Status.Name`, reach into nested parts of the record. The membership and the customer are
 * worked out by functions, because neither lies under one fixed key, while site, schedules and
 * sections become models of their own. Fields declared with `local` name no server key and belong
 * to the app.
 */
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { PricingTier } from '../price-book/pricing-tier';
import { TIME_STAMP, formatDate } from '../shell/dates';
import { flag, listOf, local, model, modelOf, number, text, uuid, value } from '../store/model';
import { ServerRecord } from '../store/server-record';
import { ProjectSchedule } from './project-schedule';
import { ProjectSection } from './project-section';

/** The membership that reduces the prices of a project. */
export interface ProjectMembership {
  /**
   * 0 where the server's record names no membership.
   */
  tarVEXId: number;
  /** Percent. */
  discount: number;
  /**
   * Read independently of `discount`, so a discount of 10 can come with false here; look at both
   * before reducing a price.
   */
  isMembershipApplied: boolean;
}

/**
 * Gathers three flat server keys in one object. A record with `MembershipId` 7 and
 * `MembershipDiscount` 10 gives 7, 10 and false. The defaults replace only missing keys: a null
 * passes through as null. Called with an empty record, it also supplies the default of
 * `projectMembership`, a fresh object for each call, so that projects don't share one.
 */
const membershipOf = ({
  MembershipId: tarVEXId = 0,
  MembershipDiscount: discount = 0,
  IsMembershipApplied: isMembershipApplied = false,
}: ServerRecord): ProjectMembership => ({ tarVEXId, discount, isMembershipApplied });

/**
 * Prefers `CustomerDetails`, but only if it has at least one key. An empty object is truthy, so a
 * plain `||` would take it for a customer and never reach `CompanyCustomerDetails`. Null and
 * missing details count as empty too.
 */
const customerOf = ({ CustomerDetails, CompanyCustomerDetails }: ServerRecord): unknown =>
  Object.keys(CustomerDetails ?? {}).length ? CustomerDetails : CompanyCustomerDetails;

/**
 * Handed to the fields as a function, so that the time is taken when it is needed. A ready value
 * would be fixed when the module loads, and projects created hours apart would carry the same
 * time.
 */
const now = () => formatDate(null, TIME_STAMP);

/** A job or quote with its prices. */
export class SalesProject extends model({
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
  isDiscountFeeApplied: flag('IsDiscountFeeApplied'),
  customerDetails: modelOf(customerOf, Customer, null),
  siteDetails: modelOf('SiteDetails', Site, null),
  schedules: listOf('Schedules', ProjectSchedule),
  sections: listOf('Sections', ProjectSection),
  isQuote: local<boolean>(),
  /** Changed on the device. */
  draft: local<boolean>(),
  /** Local ids. */
  customerId: local<string>(),
  siteId: local<string>(),
  salesPersonId: local<number>(),
  serviceFeeId: local<number>(),
  moduleName: local('SA'),
  projectPricingTier: local<PricingTier>().as('ProjectPricingtier').notRestored(),
}) {}
