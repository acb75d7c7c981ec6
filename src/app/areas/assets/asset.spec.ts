import { fromServer } from '../../base/store/from-server';
import { Asset } from './asset';
import { AssetType } from './asset-type';
import { CostCenterAssetResults } from './cost-center-asset-results';

it('an asset from the store counts as stored, and keeps its archived type', () => {
  const asset = fromServer(Asset, { Id: 5, ArchivedAssetType: { Id: 8 } });
  asset.isSavedInAssetDBb = false;
  const stored = JSON.parse(JSON.stringify(asset));
  expect(new Asset(stored)).toEqual(Object.assign(asset, { isSavedInAssetDBb: true }));
  expect(new Asset(stored).getAssetType()).toBeInstanceOf(AssetType);
});

it('results that are read back from the queue have no server id, and so are still posted', () => {
  expect(new CostCenterAssetResults({ id: 'a', tarVEXId: 7 })).toMatchObject({ id: 'a', tarVEXId: 0 });
});
