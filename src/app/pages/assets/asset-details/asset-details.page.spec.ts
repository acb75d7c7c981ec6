import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { Asset } from '../../../areas/assets/asset';
import { AssetDBService } from '../../../areas/assets/asset-db.service';
import { AssetType } from '../../../areas/assets/asset-type';
import { ListedAsset } from '../../../areas/assets/listed-assets.service';
import { CustomersAPIService } from '../../../areas/customers/customers-api.service';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { fromServer } from '../../../base/store/from-server';
import { AssetDetailsPage } from './asset-details.page';

const FIELDS = [{ fieldID: 11, fieldName: 'Room', type: 1, mandatory: true }];
const ENTRY = { id: 'valve', tarVEXId: 0, assetTypeID: 3, costcenterId: 501, serviceLevelID: 2, testResult: null };

it.each([0, 901])('changed details reach the list, the job, the site and the server (asset %i)', async tarVEXId => {
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: CustomersAPIService, useValue: { downloadCustomerContracts: async () => [] } },
      { provide: NavController, useValue: {} },
      { provide: ToastService, useValue: { presentToast: async () => {} } },
    ],
  });
  const job = fromServer(Job, {
    Id: 12,
    SiteID: 5,
    CompanyId: 0,
    Sections: { 1: { Departments: { 501: { DepartmentID: 501, CostCenterID: 501 } } } },
  });
  const customFields = [{ ...FIELDS[0], fieldValue: 'Attic' }];
  const entry = { ...ENTRY, tarVEXId, customFields, contractId: 1, contractName: 'Gold' };
  job.getCostCenterAssets(501).push(entry as never);
  await TestBed.inject(JobsService).store(job);
  const atSite = Object.assign(new Asset(), { id: 'valve', tarVEXId, walkOrder: 4, contractId: 1 });
  await TestBed.inject(AssetDBService).store(atSite);
  const fields = [{ fieldID: 11, name: 'Room', value: 'Attic' }];
  const assetType = fromServer(AssetType, { Id: 3, CustomFields: structuredClone(customFields) });
  const listed = { ...entry, walkOrder: 4, fields, assetType } as unknown as ListedAsset;
  TestBed.inject(NavParamsService).navParams = { projectInfo: job, asset: listed };
  const fixture = TestBed.createComponent(AssetDetailsPage);
  fixture.autoDetectChanges();
  const page = fixture.componentInstance;
  // An asset that the server doesn't have yet has no number.
  expect(fixture.nativeElement.textContent.includes('Asset ID')).toBe(tarVEXId > 0);

  page['setEditForm'](true);
  page['form'].controls[11].setValue('Cellar');
  page['walkOrder'].setValue('7');
  page['contractChoice'].contract = { id: 0, name: '' };
  await page['saveChanges']();

  const changed = { contractId: 0, contractName: '' };
  const room = expect.objectContaining({ value: 'Cellar' });
  expect(listed).toMatchObject({
    ...changed,
    walkOrder: 7,
    fields: [room],
    customFields: [{ fieldValue: 'Cellar' }],
  });
  expect(assetType.customFields[0].fieldValue).toBe('Cellar');
  expect((await TestBed.inject(JobsService).getBytarVEXId(12))!.getCostCenterAssets(501)).toMatchObject([
    { ...changed, displayOrder: 7, customFields: [{ fieldValue: 'Cellar' }] },
  ]);
  expect(await TestBed.inject(AssetDBService).get()).toMatchObject([{ ...changed, walkOrder: 7, fields: [room] }]);
  const [{ body }] = await TestBed.inject(ApiMessageDbService).get();
  expect(body).toMatchObject({ Assets: [{ contractID: 0, DisplayOrder: 7, Fields: [{ ID: 11, Value: 'Cellar' }] }] });
});
