import { Field } from '../store/fields';
import { fromServer } from '../store/from-server';
import { model, number, setting, text, value } from '../store/model';
import { ServerRecord } from '../store/server-record';

/** Rights are 1 or 0. The field, its stored key and the server's key have the same name. */
const rights = <Name extends string>(initial: 0 | 1, ...names: Name[]) =>
  Object.fromEntries(names.map(name => [name, setting(name, initial)])) as Record<Name, Field<number>>;

const allowed = <Name extends string>(...names: Name[]) => rights(1, ...names);
const restriction = <Name extends string>(...names: Name[]) => rights(0, ...names);

export class GeneralRights extends model({
  ...allowed(
    'allowJobSearch',
    'allowJobSearch_pendingAndProgressJobs',
    'allowAddingTimesForOtherTechnicians',
    'jobCardApproval',
    'billableLabour',
    'employeeScheduleRates',
    'todaysAgenda',
    'allowEditingArchivedJobs',
    'allowEditingInvoicedJobs',
    'viewPricing',
    'makeUploadedAttachmentsPublic',
    'viewPrivateAttachments',
    'createActivity',
    'selectCatalogueAndPrebuildGroups',
    'updateTax',
  ),
  ...restriction('hideFullyInvoicedFromScheduleView', 'hideArchivedJobsFromScheduleView'),
}) {}

export class ServiceGeneralRights extends model({
  ...restriction('storageDeviceAccess'),
  ...allowed(
    'enablePOFromJobsAndQuotes',
    'allowEmailJobCard',
    'editJobDesc',
    'editCostCenterDescOnJob',
    'allowAssignJobToOthers',
    'allowCollectCustomerSignature',
    'allowToggleJobPO',
    'allowServiceJobCreation',
  ),
}) {}

export class ServiceAssetsRights extends model(
  allowed('allowCreateAssets', 'editAssetDetails', 'useAssetHistory', 'allowChangingCustomerContract'),
) {}

export class ServiceInvoicingRights extends model(
  allowed(
    'allowTakePayment',
    'allowViewPricing',
    'allowAddCostCenterJobBillingDiscountAndFee',
    'allowAdjustJobCostCenterTotal',
  ),
) {}

export class ServiceQuotesRights extends model({
  allowServiceQuoteCreation_assigningQuotesToOthers: setting('allowServiceQuoteCreation_assigningQuotesToOthers', 1).as(
    'AllowAssigningQuotesToOthers',
  ),
  ...allowed(
    'allowAddQuoteAttachment',
    'allowQuoteSearch',
    'allowQuoteSearch_pendingAndProgressQuotes',
    'allowEditingArchivedQuotes',
    'quoteCardApproval',
    'allowEmailQuote',
    'editQuoteDesc',
    'editQuoteCostCenterDesc',
    'allowQuoteToJobConversion',
    'addCostCenterQuoteDiscountAndFee',
    'updateCostCenterQuoteTotals',
    'allowServiceQuoteCreation',
  ),
}) {}

export class QuoteAndSalesRights extends model(allowed('allowCreateJob', 'allowCreateQuote', 'emailQuote')) {}

export class TimesheetRights extends model(
  allowed('duplicateTimeOtherTechnicanContractorPlant', 'createActivityTimeBlock'),
) {}

export class StockRights extends model(allowed('createStockPO')) {}

/** A right that the server left out of a group is not allowed. */
const group = <T>(key: string, Rights: new (stored?: ServerRecord) => T): Field<T> => {
  const copy = (record: unknown) => new Rights((record as ServerRecord) ?? undefined);
  return new Field(key, () => new Rights(), copy, copy);
};

/** The general group is the exception: a right that the server left out of it keeps its default. */
const generalGroup = (): Field<GeneralRights> => {
  const mapped = (record: unknown) => fromServer(GeneralRights, record ?? {});
  return new Field('general', () => new GeneralRights(), mapped, mapped);
};

/** What a technician may do on the device. */
export class MobileSecurityGroup extends model({
  tarVEXId: value<number | undefined>('Id', undefined),
  securityGroupName: text('Name'),
  companyId: number('CompanyId'),
  general: generalGroup(),
  serviceGeneral: group('serviceGeneral', ServiceGeneralRights),
  serviceAssets: group('serviceAssets', ServiceAssetsRights),
  serviceInvoicing: group('serviceInvoicing', ServiceInvoicingRights),
  serviceQuotes: group('serviceQuotes', ServiceQuotesRights),
  quoteAndSales: group('quoteAndSales', QuoteAndSalesRights),
  timesheet: group('timesheet', TimesheetRights),
  stock: group('stock', StockRights),
}) {}
