/**
 * A purchase order in a list. Like all records in this file, it comes from the server and is not stored on this device.
 */
export interface PurchaseOrderSummary {
  orderNo: number;
  supplierName: string;
  /** The date in the form in which it is shown. */
  dateOrdered: string;
  isNew?: boolean;
  isReceived?: boolean;
  companyId: number;
  companyName: string;
}

export interface StockPurchaseOrderItem {
  tarVEXId: number;
  name: string;
  partNo: string;
  qty: number;
  /** The price of one unit. */
  price: number;
  storageId: number;
  storageName: string;
  sectionDepartmentId: number;
}

export interface AccountingCategory {
  id: number;
  name: string;
}

export interface StockPurchaseOrder extends PurchaseOrderSummary {
  supplierId: number;
  /** The storage device that the goods go to. */
  storageId: number;
  privateNotes: string;
  scripts?: { scriptName: string; script: string }[];
  orderItems?: StockPurchaseOrderItem[] | null;
  totalPrice: number;
  isAllowedToReceiveGoods: boolean;
  accountingCategories?: AccountingCategory[] | null;
}

/**
 * A purchase order of a cost centre, as servers before mobile API 12.0 send it. They send a list of orders for each
 * date, under the date as text.
 */
export interface OldPurchaseOrder {
  SupplierOrderNo: number;
  SupplierName: string;
  PrivateNotes: string;
}

export interface StorageDeviceRecord {
  ID: number;
  Name: string;
  CompanyID: number;
  IsDefault: boolean;
}

export interface Supplier {
  ID: number;
  Name: string;
  /** How many suppliers the search has found. */
  TotalCount?: number;
}
