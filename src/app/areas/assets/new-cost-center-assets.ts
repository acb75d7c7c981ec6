import { local, model } from '../../base/store/model';
import { Asset } from './asset';

/** A new asset of a cost centre, on its way to the server. */
export class NewCostCenterAssets extends model({
  id: local<string>(),
  companyID: local<number | null>().as('CompanyId'),
  projectId: local<number | null>(),
  costcenterID: local<number | null>().as('AssetCostCenterId'),
  /** The new asset. Only the first entry is sent. */
  assets: local<Asset[]>(),
  isQuote: local<boolean>(),
  /** 1 makes the server give the asset all service levels of its type. */
  autoAddServiceLevels: local<number>(),
}) {}
