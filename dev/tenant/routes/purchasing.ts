import { done, need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { foundPage, isFound, recordsOf } from '../list.ts';
import { findCostCentre, findProject, saveProject } from '../projects.ts';
import { toPurchaseOrder, toSummary } from '../purchase-orders.ts';
import { add, inDays, nextId, type ServerRecord } from '../records.ts';
import { putIntoStock } from '../stock.ts';

export const purchasingRoutes: Routes = {
  /** All suppliers, or one page of those that a search finds, each row with the total number of rows. */
  'GET suppliers': call => {
    const { loadPage, search } = call.query;
    const found = recordsOf(call, call.tenant.state.suppliers).filter(supplier => isFound(supplier, search));
    const rows = found.map(supplier => ({ ...supplier, TotalCount: found.length }));
    return loadPage ? foundPage(rows, loadPage) : ok(found);
  },

  'GET stockPurchaseOrders': call => {
    need(call.query, 'loadPage', 'module');
    // Lists the orders of all companies, although the app asks only for the default one. It shows the company of each
    // order.
    const orders = call.tenant.state.purchaseOrders.toSorted((a, b) => b['Id'] - a['Id']);
    return foundPage(
      orders.map(order => toSummary(call.tenant.state, order)),
      call.query['loadPage'],
    );
  },
  'GET stockPurchaseOrders/:no': call => ok(toPurchaseOrder(call.tenant.state, find(call))),

  'POST stockPurchaseOrders': call => {
    const { storageDeviceId, supplierID, jobNo, costCenterId, notes = '' } = call.body;
    if (!jobNo) need(call.body, 'storageDeviceId');
    const order = place(call, supplierID, { StorageDeviceID: storageDeviceId ?? 0, PrivateNotes: notes });
    if (jobNo) assign(call, order, jobNo, costCenterId);
    return ok({ success: true, stockPo: toPurchaseOrder(call.tenant.state, order) });
  },
  'PATCH stockPurchaseOrders/:no': call => {
    const { storageDeviceID, privateNotes } = call.body;
    const order = find(call);
    order['PrivateNotes'] = privateNotes;
    if (storageDeviceID) order['StorageDeviceID'] = storageDeviceID;
    return done;
  },

  /**
   * An item has one row for each storage device and cost centre. The other requests name the row by item, device and
   * cost centre.
   */
  'POST stockPurchaseOrders/:no/items/multiple': call => {
    const order = find(call);
    for (const item of call.body as ServerRecord[]) {
      const row = order['Items'].find(isRowOf(item['tarVEXId'], item));
      if (row) add(row, 'qty', item['qty']);
      else order['Items'].push({ ...item });
    }
    listOnJob(call, order);
    return done;
  },
  'PATCH stockPurchaseOrders/:no/items/multiple': call => {
    for (const item of call.body as ServerRecord[]) Object.assign(findItem(call, item['tarVEXId'], item), item);
    return done;
  },
  'DELETE stockPurchaseOrders/:no/items/:id': call => {
    need(call.query, 'storageId', 'sectionDepartmentId');
    const order = find(call);
    order['Items'].splice(order['Items'].indexOf(findItem(call, call.params['id'], call.query)), 1);
    listOnJob(call, order);
    return done;
  },

  'POST receiptPurchaseOrder': call => {
    need(call.query, 'module');
    need(call.body, 'OrderNo', 'CategoryID');
    const order = find(call, call.body['OrderNo']);
    if (order['IsReceived']) throw new Refusal(422, 'The goods of this order have been received.');
    order['IsReceived'] = true;
    if (!order['CostCentre']) putIntoStock(call.tenant, order['Items']);
    listOnJob(call, order);
    return ok({ message: '' });
  },

  /** For servers before 12.0, whose purchase orders are only notes to the office. */
  'POST purchaseOrder': call => {
    need(call.body, 'JobNo', 'DepartmentNo');
    const { JobNo, DepartmentNo, SupplierID, PrivateNotes } = call.body;
    const order = place(call, SupplierID, { StorageDeviceID: 0, PrivateNotes });
    assign(call, order, JobNo, DepartmentNo);
    const { orderNo: purchaseOrderNo, dateOrdered: date } = toSummary(call.tenant.state, order);
    return ok({ purchaseOrderNo, date });
  },
  'PATCH purchaseOrder/multiple': call => {
    const { PurchaseOrderNo, PrivateNotes } = call.body;
    find(call, PurchaseOrderNo)['PrivateNotes'] = PrivateNotes;
    return ok({});
  },
};

function find({ tenant, params }: Call, number = params['no']): ServerRecord {
  const order = tenant.state.purchaseOrders.find(({ Id }) => Id === Number(number));
  if (!order) throw new Refusal(404, 'This purchase order does not exist.');
  return order;
}

const isRowOf = (id: unknown, place: ServerRecord) => (item: ServerRecord) =>
  item['tarVEXId'] === Number(id) &&
  ['storageId', 'sectionDepartmentId'].every(key => Number(item[key]) === Number(place[key]));

function findItem(call: Call, id: unknown, place: ServerRecord): ServerRecord {
  const item = find(call)['Items'].find(isRowOf(id, place));
  if (!item) throw new Refusal(404, 'This item is not on the order.', 156);
  return item;
}

function place({ tenant, company }: Call, SupplierID: number, more: ServerRecord): ServerRecord {
  const { suppliers, purchaseOrders } = tenant.state;
  if (!suppliers.some(({ ID }) => ID === SupplierID)) throw new Refusal(422, 'This supplier does not exist.');
  const order = { Id: nextId(purchaseOrders), CompanyID: company, SupplierID, Date: inDays(0), ...more };
  return tenant.save(purchaseOrders, { ...order, IsReceived: false, Items: [] });
}

/** Assigns an order to a cost centre. The job lists the order from now on. */
function assign(call: Call, order: ServerRecord, jobNo: number, costCentre: number): void {
  findCostCentre(findProject(call, jobNo, false), costCentre);
  order['CostCentre'] = costCentre;
  listOnJob(call, order);
}

/** Updates the list of orders in the job's record. An order for stock belongs to no job. */
function listOnJob(call: Call, { CostCentre }: ServerRecord): void {
  const isItsSection = ({ Departments }: ServerRecord) => CostCentre in Departments;
  const job = call.tenant.state.jobs.find(({ Sections }) => Object.values<ServerRecord>(Sections).some(isItsSection));
  if (job) saveProject(call, job);
}
