import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { Asset } from '../../app/areas/assets/asset';
import { AssetDBService } from '../../app/areas/assets/asset-db.service';
import { AssetDetailsUpdate } from '../../app/areas/assets/asset-details-update';
import { CostCenterAsset } from '../../app/areas/assets/cost-center-asset';
import { CostCenterAssetResults } from '../../app/areas/assets/cost-center-asset-results';
import { CostCenterAssetsDBService } from '../../app/areas/assets/costcenter-assets-db.service';
import { NewCostCenterAssets } from '../../app/areas/assets/new-cost-center-assets';
import { ApiMessageService } from '../../app/base/queue/api-message.service';
import { Deeds, aJob, costCentreOf, deed, queue } from './deeds';

const SITE = 501;
const SAMPLE_IDS = 1000;
const anAsset = fc.nat(1);

/** Assets that are installed, moved and tested, maybe before the server knows them. */
export class Assets implements Deeds {
  /** Each is known by its place on the technician's walk. */
  private readonly installed: { job: number; walkOrder: number; testResult: number }[] = [];
  private steps = SAMPLE_IDS;

  readonly all = {
    'install asset': deed([aJob], async job => {
      const walkOrder = ++this.steps;
      const details = { assetTypeID: 1, walkOrder, draft: 1 };
      const asset = Object.assign(new Asset(), { ...details, locationID: SITE });
      const place = { projectID: job, costcenterID: costCentreOf(job), assetLocalID: asset.id };
      await this.assets.store(asset, true);
      await this.places.store(Object.assign(new CostCenterAsset(), { ...details, ...place }), true);
      await queue({ entityObj: new NewCostCenterAssets({ ...projectOf(job), assets: [asset] }), entityType: 'asset' });
      this.installed.push({ job, walkOrder, testResult: -1 });
    }),
    'move asset': deed([anAsset], async which => {
      const installed = this.installed.at(which);
      const asset = await this.find(installed);
      if (!installed || !asset) return;
      const walkOrder = ++this.steps;
      await this.assets.update({ walkOrder, draft: 1 }, asset.id);
      const { id, tarVEXId: assetID } = asset;
      const entityObj = new AssetDetailsUpdate({ ...projectOf(installed.job), id, assetID, walkOrder });
      await TestBed.inject(ApiMessageService).createPatchMessage({ entityObj });
      installed.walkOrder = walkOrder;
    }),
    'test asset': deed([anAsset, fc.constantFrom(0, 1)], async (which, testResult) => {
      const installed = this.installed.at(which);
      const asset = await this.find(installed);
      const place = (await this.places.get()).find(
        ({ assetID, assetLocalID }) => asset && (assetLocalID === asset.id || (assetID && assetID === asset.tarVEXId)),
      );
      if (!installed || !place) return;
      place.testResult = testResult;
      await this.places.updateAssetTestResults([place]);
      const { job } = installed;
      const results = { ...projectOf(job), assetCostCenterId: costCentreOf(job), assets: [place] };
      await queue({ entityObj: new CostCenterAssetResults(results), entityType: 'assets-test' });
      installed.testResult = testResult;
    }),
  };

  private get assets(): AssetDBService {
    return TestBed.inject(AssetDBService);
  }

  private get places(): CostCenterAssetsDBService {
    return TestBed.inject(CostCenterAssetsDBService);
  }

  private async find(installed?: { walkOrder: number }): Promise<Asset | undefined> {
    return installed && this.assets.get({ filters: { walkOrder: installed.walkOrder }, returnFirst: true });
  }

  async check({ assets, departmentAssets }: State): Promise<void> {
    const isMine = ({ walkOrder, WalkOrder = walkOrder }: ServerRecord) => WalkOrder > SAMPLE_IDS;
    const list = (records: unknown[][]) => records.map(record => record.join()).sort();
    const there = departmentAssets.filter(isMine);
    expect(list(there.map(({ ProjectId, WalkOrder, TestResult }) => [ProjectId, WalkOrder, TestResult]))).toEqual(
      list(this.installed.map(({ job, walkOrder, testResult }) => [job, walkOrder, testResult])),
    );
    expect(assets.filter(isMine)).toHaveLength(there.length);

    const here = (await this.assets.get()).filter(isMine);
    expect(list(here.map(({ tarVEXId, walkOrder, draft }) => [tarVEXId, walkOrder, draft]))).toEqual(
      list(there.map(({ AssetID, WalkOrder }) => [AssetID, WalkOrder, 0])),
    );
    const places = (await this.places.get()).filter(isMine);
    expect(list(places.map(one => [one.tarVEXId, one.assetID, one.testResult, one.draft]))).toEqual(
      list(there.map(({ DepartmentAssetId, AssetID, TestResult }) => [DepartmentAssetId, AssetID, TestResult, 0])),
    );
  }
}

const projectOf = (projectId: number) => ({
  companyID: 0,
  companyId: 0,
  projectId,
  isQuote: false,
  costcenterID: costCentreOf(projectId),
});
