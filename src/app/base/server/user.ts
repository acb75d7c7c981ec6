/**
 * What a login needs. The tenant's host name is `buildIdentifier` followed by `defaultDomain`, or by
 * `userDefinedDomain` if `defaultDomain` is empty.
 */
export interface LoginDetails {
  defaultDomain: string;
  login: { userDefinedDomain: string; username: string; password: string; buildIdentifier: string };
}

export interface Company {
  id: number;
  name: string;
  multiCompanyLabel: string;
  currency: string;
  currencySymbol: string;
  country: string;
  address: string;
  email: string;
  fax: string;
  licence: string;
  mailAddress: string;
  phone: string;
  website: string;
  serviceDefaultCostCentreId: number;
  companyLogo: string;
}

/** The user's companies. Empty while nobody is logged in. */
export interface Companies {
  defaultCompany: Partial<Company>;
  assignedCompanies: Company[];
}

export interface ExpiringLicence {
  Name: string;
  ReferenceNo: string;
  ExpiryDate: string;
}

export interface LowStockLevel {
  ItemName: string;
  PartNo: string;
  InStock: number;
  MinimumLevel: number;
  Required: number;
}

export type ModuleCode = 'SA' | 'TS' | 'SE' | 'ST';
export type DefaultModule = 'defaultSales' | 'defaultService' | 'defaultTimesheet' | 'defaultStock';

/** The one person who uses this device. */
export interface User extends Companies {
  loginDetails: LoginDetails;
  /** Whose data the tables hold, by employee and tenant. It outlives a logout, as unsent changes do. */
  dataOwner?: string;

  // From the server
  employeeId: number;
  name: string;
  preferredLanguage: string;
  /** Differs from `preferredLanguage` while that is still to be sent to the server. */
  prevPreferredLanguage: string;
  email: string;
  phone: string;
  mobile: string;
  position: string;
  isSalesPerson?: boolean;
  storageDevice?: { id?: number; name?: string };
  clockOnOff?: { ClockOnTime?: string; ClockOffTime?: string };
  assignedCostCenters?: number[];
  mobileAPIVersion?: string;
  expiringLicences?: ExpiringLicence[];
  lowStockLevels?: LowStockLevel[];
  securityGroupID?: number | '';

  // The person's own settings on this device
  appVersion?: string;
  downloadImages: boolean;
  prevDownloadImages: boolean;
  isDefaultTimesheet?: boolean;
  isDefaultSales?: boolean;
  isDefaultService?: boolean;
  isDefaultStock?: boolean;
  defaultModule?: DefaultModule;
  currentModule?: ModuleCode | '' | null;
  defaultMapSettings?: { defaultMapApp: number; isAlways: boolean };
  isTime24?: boolean;
  lastRefreshDate?: string;
  /**
   * The token to which the server sends the data owner's notifications. While it is empty, notifications that arrive
   * are somebody else's.
   */
  deviceToken?: string;
  /**
   * The id of the notification that was tapped first after the last start of the app. When Android restores the app, it
   * repeats that tap, which must not count again.
   */
  firstTap?: string | number;
  filtersApplied?: boolean;
  projectFilters?: object;
}
