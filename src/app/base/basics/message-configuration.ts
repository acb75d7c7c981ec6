import type { EntityType } from './entity-type';

/** How the work on a schedule ended. */
export interface StockMaterialOptions {
  companyId?: number | null;
  emails?: string[];
  isInvoicing?: boolean;
  isStopWorkAndFinish?: boolean;
}

/**
 * A change that has to reach the server, as pages hand it to the queue. The queue doesn't know the models of the areas.
 */
export interface MessageConfiguration {
  entityObj: object;
  /** The kind of message, if the class of the record doesn't tell it. */
  entityType?: EntityType;
  isDeleteMsg?: boolean;
  /** Whether an existing record is changed. Needed only if its server id may still be unknown. */
  isPatchMsg?: boolean;
  /**
   * The id for the message. If a change is sent again with the id of an earlier try, the server doesn't carry it out
   * twice.
   */
  messageId?: string;
  projectObj?: { id: string; companyId: number };
  costCenterObj?: { id: string };
  customerObj?: object | null;
  siteObj?: object | null;
  zoneObj?: object;
  otherData?: StockMaterialOptions;
}
