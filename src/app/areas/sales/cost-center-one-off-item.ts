import { extended, flag, text } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenterItem } from './cost-center-item';

/** A line that the technician typed in, instead of choosing an item from the price book. */
export class CostCenterOneOffItem extends extended(CostCenterItem, {
  description: text('Description'),
  /** Whether the line is material. Otherwise it is labour. */
  isMaterial: flag('IsMaterial'),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    this.updateTotals();
  }
}
