import { extended, flag, number } from '../../base/store/model';
import { CustomerLabourRate } from '../customers/customer-labour-rate';
import { LabourRate } from '../prices/labour-rate';
import { CostCenterItem } from './cost-center-item';

export class CostCenterLabourItem extends extended(CostCenterItem, {
  /** Whether the hours are a share of the labour time of the cost centre. */
  isAutoCalculated: flag('IsAutoCalculated'),
  /** The server id of its labour rate. */
  laborTypeId: number('LaborTypeId'),
}) {
  /** Makes a line from a labour rate of the company, or from the rate of a single customer. */
  static of(rate: LabourRate | CustomerLabourRate): CostCenterLabourItem {
    const line = new CostCenterLabourItem();
    line.laborTypeId = rate.tarVEXId;
    line.salesTaxCodeId = rate.salesTaxCodeId;
    line.sellPrice = 'sellRate' in rate ? rate.sellRate : rate.sellPrice;
    line.sellPriceInc = 'sellRate' in rate ? rate.sellRateInc : rate.sellPriceInc;
    return line;
  }
}
