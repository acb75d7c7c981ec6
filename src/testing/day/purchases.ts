import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { State } from '../../../dev/tenant/sample/sample';
import { OneOffApiService } from '../../app/areas/stock/one-off-api.service';
import { OrderAdditionsService } from '../../app/areas/stock/order-additions.service';
import { StockItemService } from '../../app/areas/stock/stock-item.service';
import { StockPurchaseOrdersService } from '../../app/areas/stock/stock-purchase-orders.service';
import { Deeds, costCentreOf, deed, unlessLoggedOut } from './deeds';

const SUPPLIER = 23;
const VAN = 3;
const ITEMS = [3001, 3002, 3010];
const JOB = 1004;
const PLACE = { companyId: 0, projectId: JOB, sectionId: JOB * 10, costCenterId: costCentreOf(JOB), isQuote: false };

type Quantities = Record<number, number>;

interface OrderPage {
  app: object;
  additions: OrderAdditionsService;
  before: Quantities;
}

/**
 * A purchase order and billed lines, which the app creates on the server at once. If that fails, the technician may
 * change them before he tries again.
 */
export class Purchases implements Deeds {
  private orderId?: number;
  /** The quantities that the order must have in the end, by item. */
  private wanted: Quantities = {};
  /** The items with a wrong quantity in the order, although the app had reported success. */
  private readonly missed: number[] = [];
  /** The open page on which the technician chooses items for the order. */
  private page?: OrderPage;

  /** The open page of a new line, with the lines that the job had when the page was opened. */
  private linePage?: { app: object; listed: string };
  private line = 0;
  private state!: State;
  /** The last price of each line that the server has taken. */
  private readonly prices: Record<number, number> = {};
  /** As in `Colleagues`, the app in which the technician waits. */
  private busy?: object;

  plan(state: State): void {
    this.state = state;
  }

  readonly all = {
    'order item': deed([fc.constantFrom(...ITEMS), fc.nat(3)], (id, qty) =>
      this.act(async () => {
        const page = await this.openOrder();
        if (!page) return;
        this.wanted[id] = (page.before[id] ?? 0) + qty;
        await this.addToOrder(page);
      }),
    ),
    'office changes order': deed([fc.constantFrom(...ITEMS), fc.nat(3)], async (id, qty) => {
      const order = this.state.purchaseOrders.find(({ SupplierID }) => SupplierID === SUPPLIER);
      const held: Row[] = order?.['Items'] ?? [];
      const isChosen = this.page && this.wanted[id] !== (this.page.before[id] ?? 0);
      // The office doesn't change an item that the technician is ordering. Otherwise nobody could tell whose quantity
      // counts.
      if (!order || isChosen || this.busy === this.app) return;
      const row = { tarVEXId: id, qty, storageId: VAN, sectionDepartmentId: 0 };
      order['Items'] = [...held.filter(({ tarVEXId }) => tarVEXId !== id), ...(qty ? [row] : [])];
      this.wanted[id] = qty;
      if (this.page) this.page.before[id] = qty;
    }),
    'type line': deed([fc.constantFrom(10, 20)], price => this.act(() => this.addLine(price))),
  };

  private get app(): StockItemService {
    return TestBed.inject(StockItemService);
  }

  private async act(work: () => Promise<unknown>): Promise<void> {
    const { app } = this;
    if (this.busy === app) return;
    this.busy = app;
    void unlessLoggedOut(work().then(() => true))
      // A logout closes the pages, so the next step has to open them again.
      .then(isDone => isDone || Object.assign(this, { page: undefined, linePage: undefined }))
      .catch(() => undefined)
      .finally(() => this.busy === app && (this.busy = undefined));
  }

  private async addToOrder({ additions, before }: OrderPage): Promise<void> {
    const chosen = ITEMS.map(id => [id, (this.wanted[id] ?? 0) - (before[id] ?? 0)]).filter(([, qty]) => qty);
    if (!(await additions.add(this.place, Object.fromEntries(chosen)))) return;
    this.page = undefined;
    const held = this.state.purchaseOrders.find(({ Id }) => Id === this.orderId)!['Items'];
    for (const id of ITEMS)
      if ((this.wanted[id] ?? 0) !== (held.find(({ tarVEXId }: Row) => tarVEXId === id)?.qty ?? 0))
        this.missed.push(id);
  }

  private async addLine(price: number): Promise<void> {
    const { app } = this;
    if (this.linePage?.app !== app) {
      // Lets requests arrive that were on their way when the app ended. Nobody reopens the page faster than that.
      await new Promise(resolve => setImmediate(resolve));
      const lines = this.state.salesLines.map(({ Description }) => Description);
      // After a restart, the technician types the line again if the server doesn't have it.
      if (!this.linePage || lines.includes(`Line ${this.line}`)) this.line++;
      this.linePage = { app, listed: lines.join() };
    }
    const { line } = this;
    const values = { Description: `Line ${line}`, SalesTaxCode: 1, Total: { Qty: 1 }, SellPriceInc: price };
    const api = TestBed.inject(OneOffApiService);
    if (!(await api.submit(PLACE, false, { ...values, Type: 'Material' }, this.linePage.listed))) return;
    this.prices[line] = price;
    this.linePage = undefined;
  }

  private get place() {
    return { companyId: 0, orderId: this.orderId!, storageId: VAN, sectionDepartmentId: 0 };
  }

  /** Opens the page of the order. The technician sees what it contains, and chooses what is missing. */
  private async openOrder(): Promise<OrderPage | undefined> {
    const { app } = this;
    if (this.page?.app === app) return this.page;
    const orders = TestBed.inject(StockPurchaseOrdersService);
    const additions = TestBed.runInInjectionContext(() => new OrderAdditionsService());
    // Lets requests arrive that were on their way when the app ended. Nobody reopens the page faster than that.
    await new Promise(resolve => setImmediate(resolve));
    this.orderId ??= await this.findOrder(orders);
    const order = this.orderId && (await orders.downloadStockPOInfo(this.orderId, 0));
    if (!order) return undefined;
    const before = Object.fromEntries(order.orderItems!.map(({ tarVEXId, qty }) => [tarVEXId, qty]));
    for (const id of ITEMS) this.wanted[id] = Math.max(this.wanted[id] ?? 0, before[id] ?? 0);
    return (this.page = { app, additions, before });
  }

  private async findOrder(orders: StockPurchaseOrdersService): Promise<number | undefined> {
    const { success, data = [] } = await orders.downloadStockPurchaseOrders(1, 0);
    if (!success) return undefined;
    const listed = data.find(({ supplierName }) => supplierName === 'Zillmere Insulation');
    const order = { companyId: 0, storageDeviceId: VAN, supplierID: SUPPLIER };
    return listed?.orderNo ?? (await orders.createStockPO(order))?.orderNo;
  }

  /** Orders what is still missing, and adds the line that was typed last. */
  async end(): Promise<void> {
    await this.addToOrder((await this.openOrder())!);
    if (this.linePage) await this.addLine(30);
  }

  async check({ purchaseOrders, salesLines }: State): Promise<void> {
    const made = purchaseOrders.filter(({ SupplierID }) => SupplierID === SUPPLIER);
    const held = made.map(({ Items }) => Object.fromEntries(Items.map((item: Row) => [item.tarVEXId, item.qty])));
    expect(held).toEqual([Object.fromEntries(Object.entries(this.wanted).filter(([, qty]) => qty))]);
    expect(this.missed).toEqual([]);
    const lines = salesLines.filter(({ Description }) => /^Line \d/.test(Description));
    expect(new Set(lines.map(({ Description }) => Description)).size, 'no line twice').toBe(lines.length);
    const prices = Object.keys(this.prices).map(
      line => lines.find(({ Description }) => Description === `Line ${line}`)?.['SellPriceInc'],
    );
    expect(prices).toEqual(Object.values(this.prices));
  }
}

type Row = { tarVEXId: number; qty: number };
