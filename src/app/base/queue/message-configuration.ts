import type { Customer } from '../../areas/customers/customer';
import type { Site } from '../../areas/customers/site';
import type { Zone } from '../../areas/customers/zone';
import type { CostCenter } from '../../areas/sales/cost-center';
import type { SalesProject } from '../../areas/sales/sales-project';
import type { EntityType } from './entity-type';

/** How the work on a schedule ended. */
export interface StockMaterialOptions {
  companyId?: number | null;
  emails?: string[];
  isInvoicing?: boolean;
  isStopWorkAndFinish?: boolean;
}

/** A change that the server must learn of: what pages publish. */
export interface MessageConfiguration {
  entityObj: object;
  /** Where the class of the record doesn't tell it. */
  entityType?: EntityType;
  isDeleteMsg?: boolean;
  projectObj?: SalesProject;
  costCenterObj?: CostCenter;
  customerObj?: Customer | null;
  siteObj?: Site | null;
  zoneObj?: Zone;
  otherData?: StockMaterialOptions;
}
