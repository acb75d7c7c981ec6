import { list, local, model, modelOf, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { AssetType } from './asset-type';

/** The `callbackPage` of an asset test that was opened from the list of all required ones. */
export const PASS_REQUIRED_PAGE = 2;

/** How many assets a page of their list shows. */
export const ASSETS_A_PAGE = 50;

/** A piece of equipment at a customer's site. */
export class Asset extends model({
  id: uuid().as('UUID'),
  tarVEXId: number('Id', null),
  /** The site. */
  locationID: number('LocationID', null),
  assetTypeID: number('AssetTypeID', null),
  startDate: text('StartDate', null),
  /** The order in which a technician walks from asset to asset. */
  walkOrder: number('WalkOrder', null),
  fields: list<ServerRecord>('Fields'),
  attachmentFolders: list<ServerRecord>('AttachmentFolders'),
  serviceLevelsIDs: list<number>('ServiceLevelIDs').as('ServiceLevelsIDs', 'ServiceLevelIDs'),
  removed: number('Removed', null),
  /** Only of a type that is no longer among the company's. */
  assetType: modelOf('ArchivedAssetType', AssetType, null),
  lastTestDate: text('LastTestDate', null),
  contractId: number('ContractID', null),
  contractName: text('ContractName', null),
  serviceLevelsID: number('ServiceLevelID', null).as('ServiceLevelID'),
  /** 1 while the server hasn't confirmed what was changed here. */
  draft: local(0),
  /** Whether the table of assets holds it, as it does every asset that comes from the server or the store. */
  isSavedInAssetDBb: local(true).notRestored(),
}) {}
