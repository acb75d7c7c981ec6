import { add, type ServerRecord } from './records.ts';
import type { State } from './sample/sample.ts';

/** A date as "30 Dec 2026". */
const toDateText = (date: string): string =>
  new Date(date).toLocaleDateString('en-GB', { day: '2-digit', month: 'short', year: 'numeric', timeZone: 'UTC' });

/** A purchase order as a list shows it. */
export function toSummary(state: State, order: ServerRecord): ServerRecord {
  const { Id, CompanyID, SupplierID, Date, IsReceived, Items } = order;
  const companies: ServerRecord[] = Object.values(state.users)[0].profile['AssignedCompanies'];
  return {
    orderNo: Id,
    supplierId: SupplierID,
    supplierName: state.suppliers.find(({ ID }) => ID === SupplierID)?.['Name'] ?? '',
    dateOrdered: toDateText(Date),
    isNew: !Items.length,
    isReceived: IsReceived,
    companyId: CompanyID,
    companyName: companies.find(company => company['Id'] === CompanyID)?.['Name'] ?? '',
  };
}

/** A purchase order as its page shows it, with its items and whether goods can be received. */
export function toPurchaseOrder(state: State, order: ServerRecord): ServerRecord {
  const orderItems = order['Items'].map((item: ServerRecord) => {
    const {
      Name = '',
      PartNo = '',
      BuyTradePrice = 0,
    } = state.catalogue.find(({ Id }) => Id === item['tarVEXId']) ?? {};
    const storageName = state.storageDevices.find(({ ID }) => ID === item['storageId'])?.Name ?? '';
    return { ...item, name: Name, partNo: PartNo, price: BuyTradePrice, storageName };
  });
  const total = { price: 0 };
  for (const { price, qty } of orderItems) add(total, 'price', price * qty);
  return {
    ...toSummary(state, order),
    storageId: order['StorageDeviceID'],
    privateNotes: order['PrivateNotes'],
    scripts: [],
    orderItems,
    totalPrice: total.price,
    isAllowedToReceiveGoods: orderItems.length > 0,
    accountingCategories: [
      { id: 12, name: 'Stock on vans' },
      { id: 13, name: 'Stock in the warehouse' },
    ],
  };
}

/**
 * The purchase orders of a job's cost centre. A server before 12.0 groups them by date. If there are none, both kinds
 * of server send an empty list.
 */
export function ordersOf(state: State, costCentre: number): ServerRecord[] | Record<string, ServerRecord[]> {
  const orders = state.purchaseOrders.filter(({ CostCentre }) => CostCentre === costCentre);
  const summaries = orders.map(order => toSummary(state, order));
  if (!orders.length || parseInt(state.settings.mobileAPIVersion, 10) >= 12) return summaries;
  const byDate: Record<string, ServerRecord[]> = {};
  for (const [at, { orderNo, supplierName, dateOrdered }] of summaries.entries()) {
    const { PrivateNotes } = orders[at];
    (byDate[dateOrdered] ??= []).push({ SupplierOrderNo: orderNo, SupplierName: supplierName, PrivateNotes });
  }
  return byDate;
}
