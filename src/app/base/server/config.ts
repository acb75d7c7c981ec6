import { flagOf } from '../store/fields';
import { ServerRecord } from '../store/server-record';

/** What the companies of a tenant share. A tenant with a single company has only the first field. */
export interface CompanySharing {
  isMultiCompany?: boolean;
  sharedDefaults?: boolean;
  sharedCatalog?: boolean;
  sharedInventory?: boolean;
  sharedSetup?: boolean;
  sharedCustomers?: boolean;
  sharedAccountsIntegration?: boolean;
}

/** The server's names of the countries for which the app has special rules. */
export interface SupportedCountries {
  australia?: string;
  canada?: string;
  newZealand?: string;
  singapore?: string;
  southAfrica?: string;
  unitedKingdom?: string;
  unitedStates?: string;
}

export interface ConfigSettings {
  company: CompanySharing;
  country?: string;
  states?: Record<string, string>;
  supportedCountries?: SupportedCountries;
  /** Whether prices include tax. */
  incTax: boolean;
}

/** The tenant's settings. */
export interface Config {
  languages: Record<string, string>;
  forms: ServerRecord[];
  settings: ConfigSettings;
  timeSheetSettings: { todayRunSheetShows?: number | null; isArchievedInvoicedOn?: boolean };
  tarvexVersion?: string;
  salesforceID: string;
}

export function configFromServer(server: ServerRecord): Config {
  const { Settings, TimeSheetSettings } = server;
  return {
    languages: server['Languages'] ?? {},
    forms: server['forms'] ?? [],
    settings: Settings ? settingsFromServer(Settings) : { ...NO_SETTINGS },
    timeSheetSettings: TimeSheetSettings
      ? {
          todayRunSheetShows: numberOrNull(TimeSheetSettings.TodayRunSheetShows),
          isArchievedInvoicedOn: flagOf(TimeSheetSettings.IsRestrictArchived) ?? false,
        }
      : {},
    tarvexVersion: (Settings && server['TarvexVersion']) ?? '',
    salesforceID: server['SalesforceID'] ?? '',
  };
}

const numberOrNull = (value: unknown) => (value == null ? null : Number(value));

const NO_SETTINGS: ConfigSettings = { company: {}, country: '', states: {}, supportedCountries: {}, incTax: true };

function settingsFromServer({ Company, Country, States, SupportedCountries }: ServerRecord): ConfigSettings {
  const country = Country ?? '';
  const supportedCountries: SupportedCountries = SupportedCountries
    ? {
        australia: SupportedCountries.AUSTRALIA ?? '',
        canada: SupportedCountries.CANADA ?? '',
        newZealand: SupportedCountries.NEW_ZEALAND ?? '',
        singapore: SupportedCountries.SINGAPORE ?? '',
        southAfrica: SupportedCountries.SOUTH_AFRICA ?? '',
        unitedKingdom: SupportedCountries.UNITED_KINGDOM ?? '',
        unitedStates: SupportedCountries.UNITED_STATES ?? '',
      }
    : {};
  return {
    company: Company ? sharingFromServer(Company) : {},
    country,
    states: States ?? {},
    supportedCountries,
    incTax: country !== supportedCountries.unitedStates,
  };
}

function sharingFromServer(company: ServerRecord): CompanySharing {
  if (flagOf(company['IsMultiCompany']) !== true) return { isMultiCompany: false };
  return {
    isMultiCompany: true,
    sharedDefaults: flagOf(company['SharedDefaults']) === true,
    sharedCatalog: flagOf(company['SharedCatalog']) === true,
    sharedInventory: flagOf(company['SharedInventory']) === true,
    sharedSetup: flagOf(company['SharedSetup']) === true,
    sharedCustomers: flagOf(company['SharedCustomers']) === true,
    sharedAccountsIntegration: flagOf(company['SharedAccountsIntegration']) === true,
  };
}
