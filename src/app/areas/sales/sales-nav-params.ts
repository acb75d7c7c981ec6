import { Companies, ModuleCode } from '../../base/server/user';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { CostCenter } from './cost-center';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { PriceBookItem, PriceBookLine } from './price-book-lines';
import { SalesProject } from './sales-project';

/** What the pages of customers and sites need to know about the new job or quote that they choose for. */
export interface DataForProject {
  projectType?: 'j' | 'q';
  /** The address to go back to. */
  source: string;
  companyId?: number | string;
  multiCompany?: Companies;
  project?: SalesProject;
  customer?: Customer | null;
  site?: Site | null;
  moduleName?: ModuleCode;
}

type ProjectAction = 'addCustomer' | 'removeCustomer' | 'addSite' | 'removeSite';

/** What a sales page hands to the one that it opens. */
export interface SalesNavParams {
  /** What to open: a project, or an entry of the agenda or the drafts that holds one. */
  projectInfo?: SalesProject | { project: SalesProject };
  project?: SalesProject;
  dataForProject?: DataForProject;
  customer?: Customer | null;
  site?: Site | null;
  /** The company whose sites are searched. */
  companyId?: number;
  /** The customer's sites that are stored on this device. */
  customerSites?: Site[];
  /** Whether the choice comes from the server's search, not from this device. */
  newAPI?: boolean;
  /** What the technician can do on the page of a customer or site. */
  pageAction?: ProjectAction;
  /** What the technician has done on the page of a customer or site. */
  action?: ProjectAction;
  isService?: boolean;
  isQuotesInService?: boolean;
  isNavFromPresentation?: boolean;
  estimate?: CostCenter | null;
  /** Where to go back to. */
  page?: string;
  item?: PriceBookItem | CostCenterOneOffItem;
  /** The line that the option already has of the item. */
  itemAdded?: PriceBookLine | null;
  qty?: number | string | null;
  /** Whether the item is listed with its add-on. */
  isAddonApplied?: boolean;
  /** Which list of the price book is shown. */
  partsType?: 'catalogue' | 'prebuild';
  /** Set if the list of pre-builds shows service fees instead. */
  type?: 'service';
  /** The lines that the option already has. */
  addedItems?: PriceBookLine[];
  autoCalcLabor?: boolean;
  /** The discount in percent. */
  discount?: number;
  readOnly?: boolean;
  noToggleNeeded?: boolean;
  sectionID?: number;
  /** The result of converting a quote to a job. */
  response?: ServerRecord;
  itemTaxCodeId?: number;
  labourTaxCodeId?: number;
  isLabourTax?: boolean;
  isUSBuild?: boolean;
}
