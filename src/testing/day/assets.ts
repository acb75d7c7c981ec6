import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import type { Tenant } from '../../../dev/tenant/tenant';
import { Asset } from '../../app/areas/assets/asset';
import { AssetDBService } from '../../app/areas/assets/asset-db.service';
import { AssetDetailsUpdate } from '../../app/areas/assets/asset-details-update';
import { AssetListsService } from '../../app/areas/assets/asset-lists.service';
import { AssetType } from '../../app/areas/assets/asset-type';
import { AssetTypeDBService } from '../../app/areas/assets/asset-type-db.service';
import { AssetService } from '../../app/areas/assets/asset.service';
import { CostCenterAsset } from '../../app/areas/assets/cost-center-asset';
import { CostCenterAssetsDBService } from '../../app/areas/assets/costcenter-assets-db.service';
import { SiteAssetsService } from '../../app/areas/assets/site-assets.service';
import { Job } from '../../app/areas/projects/job';
import { Deeds, aJob, costCentreOf, deed, isAsking } from './deeds';

const SITE = 501;
const SAMPLE_IDS = 1000;
const UNKNOWN = -2;
const COLLEAGUE = 99;
type Tester = 'technician' | 'colleague';

export const anAsset = fc.nat(1);

/** Assets that are installed, moved and tested, maybe before the server knows them. */
export class Assets implements Deeds {
  /** The installed assets. `walkOrder`, the place on the technician's walk, identifies each of them. */
  private readonly installed: { job: number; walkOrder: number; testResult: number; tester?: Tester }[] = [];
  private office!: Tenant;
  private steps = SAMPLE_IDS;

  readonly all = {
    'install asset': deed([aJob], async job => {
      const walkOrder = ++this.steps;
      const details = { assetTypeID: 1, walkOrder, draft: 1 };
      const asset = Object.assign(new Asset(), { ...details, locationID: SITE });
      const place = { ...placeOn(job), assetLocalID: asset.id };
      const isSaved = await TestBed.inject(SiteAssetsService).create(
        Object.assign(new Job(), { tarVEXId: job, companyId: 0 }),
        asset,
        Object.assign(new CostCenterAsset(), { ...details, ...place }),
        false,
      );
      if (isSaved) this.installed.push({ job, walkOrder, testResult: -1 });
    }),
    'move asset': deed([anAsset], async which => {
      const installed = this.installed.at(which);
      const asset = await this.find(installed);
      if (!installed || !asset) return;
      const walkOrder = ++this.steps;
      const { id, tarVEXId: assetID, fields, contractId, contractName } = asset;
      const place = await this.findPlace(asset);
      const update = { ...projectOf(installed.job), id, assetID, placeID: place?.id, walkOrder };
      const details = { walkOrder, fields, contractId, contractName };
      if (await TestBed.inject(SiteAssetsService).change(new AssetDetailsUpdate(update), details))
        installed.walkOrder = walkOrder;
    }),
    'test asset': deed([anAsset, fc.constantFrom(0, 1)], async (which, testResult) => {
      const installed = this.installed.at(which);
      // The page shows what a colleague has found, and lets nobody change it.
      if (!installed || installed.tester === 'colleague') return;
      if (await this.test(which, testResult)) Object.assign(installed, { testResult, tester: 'technician' });
    }),
    'note on asset': deed([anAsset], async which => {
      const installed = this.installed.at(which);
      const place = await this.findPlace(await this.find(installed));
      // After an expired session, the phone may not show the technician's own result for a while. A note typed then
      // would take that result back, so he types none.
      if (place?.testResult !== -1 || installed!.tester === 'technician') return;
      // From here on, nobody can tell the result. "Pass all untested" skips the asset until this note is sent. It may
      // also have passed already, which the phone doesn't show for a while after an expired session.
      if (!installed!.tester) installed!.testResult = UNKNOWN;
      const noted = new CostCenterAsset({ ...place, notes: 'Room locked' });
      await TestBed.inject(AssetService).submitAssetTestResult(0, [noted], { shown: place });
    }),
    'colleague fails asset': deed([anAsset], async which => {
      const installed = this.installed.at(which);
      const { departmentAssets } = this.office.state;
      const place = departmentAssets.find(({ WalkOrder }) => WalkOrder === installed?.walkOrder);
      if (!installed || installed.tester || !place || isAsking()) return;
      this.office.save(departmentAssets, { ...place, TestResult: 0, TestedEmployeeID: COLLEAGUE });
      // For a minute after the app last asked the server, a note that is sent may take back the colleague's result. So
      // the result of an asset with a note stays unknown.
      if (installed.testResult !== UNKNOWN) installed.testResult = 0;
      installed.tester = 'colleague';
    }),
    'pass all untested': deed([aJob], async job => {
      await TestBed.inject(AssetTypeDBService).store(Object.assign(new AssetType(), { tarVEXId: 1 }), true);
      const lists = TestBed.inject(AssetListsService);
      if (!(await lists.passUntested(await lists.getUntested(placeOn(job)), 0))) return;
      for (const installed of this.installed.filter(one => one.job === job))
        if (installed.testResult === -1) installed.testResult = 1;
    }),
  };

  /**
   * Fails an asset. The app may end meanwhile, so nobody can tell whether the test counts, but the phone and the back
   * office must agree on it.
   */
  async fail(which: number): Promise<void> {
    const installed = this.installed.at(which);
    if (!installed || installed.tester === 'colleague') return;
    Object.assign(installed, { testResult: UNKNOWN, tester: 'technician' });
    await this.test(which, 0);
  }

  plan(_: State, office: Tenant): void {
    this.office = office;
  }

  private async test(which: number, testResult: number): Promise<boolean> {
    const place = await this.findPlace(await this.find(this.installed.at(which)));
    if (!place) return false;
    return TestBed.inject(AssetService).submitAssetTestResult(0, [Object.assign(place, { testResult })]);
  }

  private get assets(): AssetDBService {
    return TestBed.inject(AssetDBService);
  }

  private get places(): CostCenterAssetsDBService {
    return TestBed.inject(CostCenterAssetsDBService);
  }

  private async find(installed?: { walkOrder: number }): Promise<Asset | undefined> {
    return installed && this.assets.get({ filters: { walkOrder: installed.walkOrder }, returnFirst: true });
  }

  private async findPlace(asset?: Asset): Promise<CostCenterAsset | undefined> {
    return (await this.places.get()).find(
      ({ assetID, assetLocalID }) => asset && (assetLocalID === asset.id || (assetID && assetID === asset.tarVEXId)),
    );
  }

  async check({ assets, departmentAssets }: State): Promise<void> {
    const isMine = ({ walkOrder, WalkOrder = walkOrder }: ServerRecord) => WalkOrder > SAMPLE_IDS;
    const list = (records: unknown[][]) => records.map(record => record.join()).sort();
    const there = departmentAssets.filter(isMine);
    const isUnknown = (order: number) =>
      this.installed.some(one => one.walkOrder === order && one.testResult === UNKNOWN);
    const resultOf = ({ WalkOrder, TestResult }: ServerRecord) => (isUnknown(WalkOrder) ? UNKNOWN : TestResult);
    expect(list(there.map(place => [place.ProjectId, place.WalkOrder, resultOf(place)]))).toEqual(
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

const placeOn = (projectID: number) => ({ projectID, isQuote: 0, costcenterID: costCentreOf(projectID) });

const projectOf = (projectId: number) => ({
  companyID: 0,
  companyId: 0,
  projectId,
  isQuote: false,
  costcenterID: costCentreOf(projectId),
});
