import { Companies, ModuleCode } from '../../base/server/user';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { CostCenter } from './cost-center';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { PriceBookItem, PriceBookLine } from './price-book-lines';
import { SalesProject } from './sales-project';

/** What the pages of customers and sites need of the new job or quote that they are to choose for. */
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
  /** Whose sites are searched. */
  companyId?: number;
  /** Those of this device. */
  customerSites?: Site[];
  /** What was chosen comes from the server's search, not from this device. */
  newAPI?: boolean;
  /** What a page of a customer or site offers. */
  pageAction?: ProjectAction;
  /** What it was left with. */
  action?: ProjectAction;
  isService?: boolean;
  isQuotesInService?: boolean;
  isNavFromPresentation?: boolean;
  estimate?: CostCenter | null;
  /** Where to go back to. */
  page?: string;
  /** Of the price book, and the line that the option has of it; or a line that was typed in. */
  item?: PriceBookItem | CostCenterOneOffItem;
  itemAdded?: PriceBookLine | null;
  qty?: number | string | null;
  /** The item is listed with its add-on. */
  isAddonApplied?: boolean;
  /** What the price book lists, of which "service" stands for service fees, and the lines that the option has. */
  partsType?: 'catalogue' | 'prebuild';
  type?: 'service';
  addedItems?: PriceBookLine[];
  autoCalcLabor?: boolean;
  /** Percent. */
  discount?: number;
  readOnly?: boolean;
  noToggleNeeded?: boolean;
  sectionID?: number;
  /** Of the conversion of a quote. */
  response?: ServerRecord;
  itemTaxCodeId?: number;
  labourTaxCodeId?: number;
  isLabourTax?: boolean;
  isUSBuild?: boolean;
}
