import type { EntityType } from './entity-type';

/** How the work on a schedule ended. */
export interface StockMaterialOptions {
  companyId?: number | null;
  emails?: string[];
  isInvoicing?: boolean;
  isStopWorkAndFinish?: boolean;
}

/** A change that the server must learn of: what pages publish. The records beside the changed one are of their areas. */
export interface MessageConfiguration {
  entityObj: object;
  /** Where the class of the record doesn't tell it. */
  entityType?: EntityType;
  isDeleteMsg?: boolean;
  /** Of a record whose server id may still be unknown. */
  isPatchMsg?: boolean;
  /** That of an earlier try, which the server may have taken. */
  messageId?: string;
  projectObj?: { id: string; companyId: number };
  costCenterObj?: { id: string };
  customerObj?: object | null;
  siteObj?: object | null;
  zoneObj?: object;
  otherData?: StockMaterialOptions;
}
