import { list, local, model, modelOf, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { AssetType } from './asset-type';

/** The `callbackPage` of a test that was opened from the list of assets that lack a required reading. */
export const PASS_REQUIRED_PAGE = 2;

/** How many assets a page of their list shows. */
export const ASSETS_A_PAGE = 50;

/** A piece of equipment at a customer's site. */
export class Asset extends model({
  id: uuid().as('UUID'),
  tarVEXId: number('Id', null),
  /** The id of the site where the asset stands. */
  locationID: number('LocationID', null),
  assetTypeID: number('AssetTypeID', null),
  startDate: text('StartDate', null),
  /** The order in which a technician walks from asset to asset. */
  walkOrder: number('WalkOrder', null),
  fields: list<ServerRecord>('Fields'),
  attachmentFolders: list<ServerRecord>('AttachmentFolders'),
  serviceLevelsIDs: list<number>('ServiceLevelIDs').as('ServiceLevelsIDs', 'ServiceLevelIDs'),
  removed: number('Removed', null),
  /** The asset's type, which the server sends along only if the company has archived it. */
  assetType: modelOf('ArchivedAssetType', AssetType, null),
  lastTestDate: text('LastTestDate', null),
  contractId: number('ContractID', null),
  contractName: text('ContractName', null),
  serviceLevelsID: number('ServiceLevelID', null).as('ServiceLevelID'),
  /** 1 while the server hasn't confirmed what was changed here. */
  draft: local(0),
  /**
   * Whether the asset is stored in the table of assets. True for every asset that comes from the server or the store.
   */
  isSavedInAssetDBb: local(true).notRestored(),
}) {}
