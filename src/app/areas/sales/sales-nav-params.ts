import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { CostCenter } from './cost-center';
import { CostCenterItem } from './cost-center-item';
import { SalesProject } from './sales-project';

/** What a sales page hands to the one that it opens. */
export interface SalesNavParams {
  /** What to open: a project, or an entry of the agenda or the drafts that holds one. */
  projectInfo?: SalesProject | { project: SalesProject };
  project?: SalesProject;
  /** What the page for a new project needs. */
  dataForProject?: ServerRecord;
  customer?: Customer | null;
  site?: Site | null;
  customerSites?: Site[];
  newAPI?: boolean;
  pageAction?: string;
  action?: string;
  isService?: boolean;
  isQuotesInService?: boolean;
  isNavFromPresentation?: boolean;
  estimate?: CostCenter | null;
  /** Where to go back to. */
  page?: string;
  item?: CostCenterItem;
  itemAdded?: CostCenterItem;
  /** Percent. */
  discount?: number;
  readOnly?: boolean;
  noToggleNeeded?: boolean;
  qty?: number;
  sectionID?: number;
  /** Of the conversion of a quote. */
  response?: ServerRecord;
  itemTaxCodeId?: number;
  labourTaxCodeId?: number;
  isLabourTax?: boolean;
  isUSBuild?: boolean;
}
