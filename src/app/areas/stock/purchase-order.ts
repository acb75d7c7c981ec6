/** A purchase order in a list. Like all of these it is the server's record, which this device doesn't store. */
export interface PurchaseOrderSummary {
  orderNo: number;
  supplierName: string;
  /** Ready to be shown. */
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
  /** Of one. */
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

/** A purchase order of a cost centre as servers before 12.0 know it. They list them by the text of their date. */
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
  /** How many a search has found. */
  TotalCount?: number;
}
