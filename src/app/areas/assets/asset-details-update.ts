import { local, model } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';

/** The changed details of an asset, on their way to the server. Details that didn't change are unset. */
export class AssetDetailsUpdate extends model({
  /** The asset's local id. */
  id: local<string>(),
  assetID: local<number | null>(),
  /** The local id of the asset's place on the cost centre, if it has one. */
  placeID: local<string>(),
  companyID: local<number | null>().as('CompanyId'),
  projectId: local<number | null>(),
  /** The cost centre from whose list the asset was opened. */
  costcenterID: local<number | null>().as('AssetCostCenterId'),
  isQuote: local<boolean>(),
  customFileds: local<ServerRecord[]>(),
  walkOrder: local<number | null>().as('Walkorder', 'WalkOrder'),
  contractID: local<number | null>(),
  contractName: local<string | null>(),
}) {}
