import { extended, flag, number } from '../store/model';
import { CostCenterItem } from './cost-center-item';

export class CostCenterLabourItem extends extended(CostCenterItem, {
  /** The hours are a share of the labour time of the cost centre. */
  isAutoCalculated: flag('IsAutoCalculated'),
  /** The server id of its labour rate. */
  laborTypeId: number('LaborTypeId'),
}) {}
