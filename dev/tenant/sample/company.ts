/*
 * Builds the sample company: its users with their profiles, the settings of the app, the security
 * groups and the timesheet rules. The settings decide whether there is one company or two, and
 * that choice runs through the companies, the profiles and the timesheet entries. Profiles refer
 * to security groups and cost centres by the ids declared at the top, so these must agree. Lists
 * for what the app reports start empty with every call.
 */
import { inDays, type ServerRecord } from '../records.ts';
import type { Settings } from '../settings.ts';

/**
 * Passes the date helper on, so that modules which import from here needn't import the records
 * module too.
 */
export { inDays };

/**
 * The user name is also the key of this user in `users` below, so the login and the account can't
 * drift apart.
 */
export const SAMPLE_LOGIN = { build: 'demo', username: 'sam', password: 'plumber' };

export const SAM = 21;
export const PRIYA = 22;

/**
 * Other sample data refers to these by key, as the audits do with drainage, so renaming a key
 * affects more than this module. Each employee is assigned to all of them, including any added
 * later.
 */
export const COST_CENTRES = {
  maintenance: { Id: 101, Name: 'Plumbing maintenance' },
  hotWater: { Id: 102, Name: 'Hot water' },
  drainage: { Id: 103, Name: 'Drainage' },
  gas: { Id: 104, Name: 'Gas fitting' },
};

/**
 * A profile gets its rights through SecurityGroupID, which must match the Id of an entry in
 * securityGroups.
 */
const TECHNICIANS = 5;
const APPRENTICES = 6;

/**
 * Technicians receive this set unchanged, and apprentices a copy with some rights replaced. Both
 * groups share the nested objects that aren't replaced, so changing one of those in place would
 * affect both. Not all entries are 1: hiding jobs and access to the storage device are switched
 * off.
 */
const everyRight = {
  general: {
    allowJobSearch: 1,
    allowJobSearch_pendingAndProgressJobs: 1,
    allowAddingTimesForOtherTechnicians: 1,
    jobCardApproval: 1,
    billableLabour: 1,
    employeeScheduleRates: 1,
    todaysAgenda: 1,
    allowEditingArchivedJobs: 1,
    allowEditingInvoicedJobs: 1,
    hideFullyInvoicedFromScheduleView: 0,
    hideArchivedJobsFromScheduleView: 0,
    viewPricing: 1,
    makeUploadedAttachmentsPublic: 1,
    viewPrivateAttachments: 1,
    createActivity: 1,
    selectCatalogueAndPrebuildGroups: 1,
    updateTax: 1,
  },
  serviceGeneral: {
    storageDeviceAccess: 0,
    enablePOFromJobsAndQuotes: 1,
    allowEmailJobCard: 1,
    editJobDesc: 1,
    editCostCenterDescOnJob: 1,
    allowAssignJobToOthers: 1,
    allowCollectCustomerSignature: 1,
    allowToggleJobPO: 1,
    allowServiceJobCreation: 1,
  },
  serviceAssets: { allowCreateAssets: 1, editAssetDetails: 1, useAssetHistory: 1, allowChangingCustomerContract: 1 },
  serviceInvoicing: {
    allowTakePayment: 1,
    allowViewPricing: 1,
    allowAddCostCenterJobBillingDiscountAndFee: 1,
    allowAdjustJobCostCenterTotal: 1,
  },
  serviceQuotes: {
    allowServiceQuoteCreation: 1,
    allowServiceQuoteCreation_assigningQuotesToOthers: 1,
    allowAddQuoteAttachment: 1,
    allowQuoteSearch: 1,
    allowQuoteSearch_pendingAndProgressQuotes: 1,
    allowEditingArchivedQuotes: 1,
    quoteCardApproval: 1,
    allowEmailQuote: 1,
    editQuoteDesc: 1,
    editQuoteCostCenterDesc: 1,
    allowQuoteToJobConversion: 1,
    addCostCenterQuoteDiscountAndFee: 1,
    updateCostCenterQuoteTotals: 1,
  },
  quoteAndSales: { allowCreateJob: 1, allowCreateQuote: 1, emailQuote: 1 },
  timesheet: { duplicateTimeOtherTechnicanContractorPlant: 1, createActivityTimeBlock: 1 },
  stock: { createStockPO: 1 },
};

/**
 * The keys are locale codes. PreferredLanguage in the profiles holds one of them, en_AU.
 */
const LANGUAGES = {
  de_DE: 'Deutsch',
  en_AU: 'English (Australia)',
  en_GB: 'English (United Kingdom)',
  en_US: 'English (United States)',
  es_ES: 'Español (España)',
  es_US: 'Español (Estados Unidos)',
  fr_FR: 'Français',
  it_IT: 'Italiano',
  nl_NL: 'Nederlands',
  pl_PL: 'Polski',
};

const STATES = {
  ACT: 'Australian Capital Territory',
  NSW: 'New South Wales',
  NT: 'Northern Territory',
  QLD: 'Queensland',
  SA: 'South Australia',
  TAS: 'Tasmania',
  VIC: 'Victoria',
  WA: 'Western Australia',
};

/** The ids of the companies. A single company has the id 0. If there are several, 0 marks what they share. */
export const companyIds = ({ severalCompanies }: Settings) => (severalCompanies ? [1, 2] : [0]);

/** Riverbend Plumbing of Brisbane: its people, their rights and what the office has set. */
export function sampleCompany(settings: Settings) {
  // A single company has the ids [0], which leaves gas undefined. With [1, 2] both names are set.
  const [plumbing, gas] = companyIds(settings);
  const companies = [company(plumbing, 'Riverbend Plumbing')];
  // Added before the profiles are built, although each of them holds this very array and would see
  // a later addition too. The first company remains the default one.
  if (gas) companies.push(company(gas, 'Riverbend Gas & Heating'));

  // `more` comes last so that it can replace the defaults, as it does with the position and
  // security group of the apprentice. The mail name is the first word of the name in lower case,
  // so two employees with the same first name would share an address.
  const employee = (Id: number, Name: string, Mobile: string, more: ServerRecord): ServerRecord => ({
    Id,
    Name,
    DefaultCompany: companies[0],
    AssignedCompanies: companies,
    PreferredLanguage: 'en_AU',
    Email: `${Name.split(' ')[0].toLowerCase()}@riverbend.example`,
    Phone: '07 5550 0100',
    Mobile,
    Position: 'Plumber',
    IsSalesperson: false,
    StorageDevice: { Id: 3, Name: 'Van 3' },
    ClockOnOff: { ClockOnTime: '-', ClockOffTime: '-' },
    AssignedCostCentreIDs: Object.values(COST_CENTRES).map(({ Id }) => Id),
    ExpiringLicences: [],
    LowStockLevels: [],
    SecurityGroupID: TECHNICIANS,
    ...more,
  });

  // Apprentices replace whole nested groups of rights, so each replacement spreads the full one
  // first; otherwise its other rights would vanish. The `stock` group holds a single right and is
  // written out. In timesheetConfig, 0 comes first and filter(Boolean) drops the 0 of a single
  // company, which would otherwise appear twice. That gives one entry with Id 1, or for two
  // companies the entries 0, 1 and 2 with the Ids 1, 2 and 3.
  return {
    /** The users, by user name. The profile is what the app receives about its user. */
    users: {
      [SAMPLE_LOGIN.username]: {
        password: SAMPLE_LOGIN.password,
        profile: employee(SAM, 'Sam Taylor', '0491 570 156', {
          IsSalesperson: true,
          ExpiringLicences: [{ Name: 'Gas Work Licence', ReferenceNo: 'GW-20417', ExpiryDate: inDays(12) }],
          LowStockLevels: [
            { ItemName: 'Ball valve 15 mm', PartNo: 'BV-15', InStock: 1, MinimumLevel: 4, Required: 3 },
            { ItemName: 'Thread seal tape', PartNo: 'TST-12', InStock: 2, MinimumLevel: 10, Required: 8 },
          ],
        }),
      },
      priya: {
        password: 'apprentice',
        profile: employee(PRIYA, 'Priya Nair', '0491 570 157', {
          Position: 'Apprentice plumber',
          SecurityGroupID: APPRENTICES,
        }),
      },
    } as Record<string, { password: string; profile: ServerRecord }>,

    config: {
      Languages: LANGUAGES as Record<string, string>,
      forms: [],
      Settings: {
        Company: {
          IsMultiCompany: settings.severalCompanies,
          SharedDefaults: true,
          SharedCatalog: true,
          SharedInventory: true,
          SharedSetup: true,
          SharedCustomers: true,
          SharedAccountsIntegration: true,
        },
        Country: 'Australia',
        States: STATES,
        SupportedCountries: {
          AUSTRALIA: 'Australia',
          CANADA: 'Canada',
          NEW_ZEALAND: 'New Zealand',
          SINGAPORE: 'Singapore',
          SOUTH_AFRICA: 'South Africa',
          UNITED_KINGDOM: 'United Kingdom',
          UNITED_STATES: 'United States',
        },
      },
      TimeSheetSettings: { TodayRunSheetShows: 1, IsRestrictArchived: false },
      TarvexVersion: '21.1.4',
      SalesforceID: '001-RIVERBEND',
    },

    securityGroups: [
      { Id: TECHNICIANS, Name: 'Technicians', CompanyId: 0, ...everyRight },
      {
        Id: APPRENTICES,
        Name: 'Apprentices',
        CompanyId: 0,
        ...everyRight,
        general: { ...everyRight.general, viewPricing: 0, allowAddingTimesForOtherTechnicians: 0, updateTax: 0 },
        serviceInvoicing: { ...everyRight.serviceInvoicing, allowTakePayment: 0 },
        stock: { createStockPO: 0 },
      },
    ] as ServerRecord[],

    timesheetConfig: [0, ...companyIds(settings).filter(Boolean)].map(CompanyId => ({
      Id: CompanyId + 1,
      CompanyId,
      ScheduleFormat: 15,
      AllowOvertime: 1,
      TimeBlockThreshold: 7,
      TodayRunSheetShows: 1,
      IsRestrictArchived: 0,
      IsRestrictInvoiced: false,
      IgnoreStatusPriority: 0,
      GeoStamping: 0,
      DateFormat: 'DD/MM/YYYY',
      IsAllowServiceJobCreation: 1,
      IsAllowServiceQuoteCreation: 1,
      IsJobMandatoryDueDateService: 0,
      IsQuoteMandatoryDueDateService: 0,
      IsAllowAddingTimesForOtherTechnicians: 1,
      IsAllowEditingArchivedQuotes: 0,
      IsAllowQuoteToJobConversion: 1,
      IsEnablePOFromJobsAndQuotes: 1,
      IsServiceSingleProjectView: false,
    })) as ServerRecord[],

    /**
     * What the app has reported: the phones of the employees, what they have created, and their requests for support.
     */
    devices: [] as ServerRecord[],
    activityLogs: [] as ServerRecord[],
    supportRequests: [] as ServerRecord[],
  };
}

/**
 * Both companies share the address, phone, licence and default cost centre, and differ only in id,
 * name and label.
 */
function company(Id: number, Name: string): ServerRecord {
  // A company with the id 0 stands alone and gets an empty label, as there is nothing to tell it
  // apart from.
  return {
    Id,
    Name,
    MultiCompanyLabel: Id ? Name : '',
    Currency: 'AUD',
    CurrencySymbol: '$',
    Country: 'Australia',
    Address: '12 Wharf Street, Brisbane City, QLD, 4000',
    Email: 'office@riverbend.example',
    Fax: '',
    Licence: '15550142',
    MailAddress: 'PO Box 42, Brisbane City, QLD, 4001',
    Phone: '07 5550 0100',
    Website: 'https://riverbend.example',
    ServiceDefaultCostCentreId: COST_CENTRES.maintenance.Id,
    CompanyLogo: '',
  };
}
