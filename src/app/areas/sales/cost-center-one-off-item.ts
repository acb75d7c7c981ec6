import { extended, flag, text } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenterItem } from './cost-center-item';

/** A line that was typed in. */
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
