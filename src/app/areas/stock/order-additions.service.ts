import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LoadingService } from '../../base/basics/loading.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { roundQuantity } from './material-lines';
import { StockPurchaseOrderItem } from './purchase-order';
import { OrderPlace, StockItemService } from './stock-item.service';
import { ORDER_GONE, StockPurchaseOrdersService } from './stock-purchase-orders.service';

/** How many of each item, by the server's id of the item. */
type Choice = Record<number, number>;

type Row = Pick<StockPurchaseOrderItem, 'tarVEXId' | 'qty' | 'storageId' | 'sectionDepartmentId'>;

/**
 * Adds what is chosen on a page to a purchase order on the server. Each try first reads what the order still lacks,
 * because an earlier one may have arrived without an answer.
 */
@Injectable()
export class OrderAdditionsService {
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly ordersService = inject(StockPurchaseOrdersService);
  private readonly stockItemService = inject(StockItemService);
  private readonly translate = inject(TranslateService);

  /** What the order held of each item before the first try that asked for it. */
  private readonly before: Choice = {};
  /** The most of each item that a try has asked for. What the order got beyond that was added by somebody else. */
  private readonly asked: Choice = {};

  /** Whether everything has arrived. If not, the technician is told. */
  async add(place: OrderPlace, chosen: Choice): Promise<boolean> {
    await this.stockItemService.showLoading(translatable('Updating Data ...'));
    try {
      const order = await this.ordersService.downloadStockPOInfo(place.orderId, place.companyId);
      if (!order) throw this.translate.instant(ORDER_GONE);
      return await this.bring(place, chosen, heldIn(place, order.orderItems ?? []));
    } catch (error) {
      this.errors.tell(error);
      return false;
    } finally {
      await this.loadingService.dismiss();
    }
  }

  private async bring(place: OrderPlace, chosen: Choice, held: Choice): Promise<boolean> {
    const { asked, before, stockItemService } = this;
    const missing: Row[] = [];
    for (const id of Object.keys({ ...asked, ...chosen }).map(Number)) {
      const { [id]: wanted = 0 } = chosen;
      const { storageId, sectionDepartmentId } = place;
      const row = { tarVEXId: id, storageId, sectionDepartmentId };
      if (!(id in asked)) before[id] = held[id];
      const lacking = roundQuantity(wanted - arrived(asked[id], held[id], before[id]));
      asked[id] = Math.max(asked[id] ?? 0, wanted);
      if (lacking > 0) missing.push({ ...row, qty: lacking });
      // An earlier try has added more than the technician wants now, so the quantity is reduced.
      if (lacking < 0 && !(await this.reduce(place, { ...row, qty: roundQuantity(held[id] + lacking) }))) return false;
    }
    const isAdded = !missing.length || (await stockItemService.submitNewPOItems(place, missing));
    return isAdded === 'repeated' ? this.add(place, chosen) : isAdded;
  }

  private reduce(place: OrderPlace, row: Row): Promise<boolean> {
    const { companyId, orderId: orderNo } = place;
    return row.qty
      ? this.stockItemService.submitEditedPOItems(place, [row])
      : this.stockItemService.deletePOItem({ companyId, orderNo }, row);
  }
}

/**
 * How many of each item an order holds for one place. The order may have more rows of the same item, for other places.
 */
function heldIn({ storageId, sectionDepartmentId }: OrderPlace, rows: Row[]): Choice {
  const ofPlace = rows.filter(
    row =>
      Number(row.storageId) === Number(storageId) && Number(row.sectionDepartmentId) === Number(sectionDepartmentId),
  );
  return Object.fromEntries(ofPlace.map(({ tarVEXId, qty }) => [tarVEXId, qty]));
}

const arrived = (asked = 0, held = 0, before = 0) => Math.min(Math.max(held - before, 0), asked);
