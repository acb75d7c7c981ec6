import { local, model } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';

/** The assets that were tested, changed or added on a cost centre, on their way to the server. */
export class CostCenterAssetResults extends model({
  id: local<string>(),
  /**
   * Always 0, because the server has no record of these results. `assets` messages are therefore posted, never sent as
   * changes.
   */
  tarVEXId: local(0).notRestored().as('TarvexId'),
  companyId: local<number | null>(),
  projectId: local<number | null>(),
  assetCostCenterId: local<number | null>(),
  assets: local<ServerRecord[]>(),
  isQuote: local<boolean>(),
  contractId: local<number | null>(),
}) {
  getTarVEXId(): number {
    return this.tarVEXId;
  }
}
