import { placed, toField } from '../../dev/tenant/placed-asset.ts';
import { DAY, HARBOUR_CAFE, harbourCafe } from './harbour-cafe.ts';

const SITE = 507;
export const PRESSURE = 901;

const EXTINGUISHER = {
  Id: 61,
  CompanyId: 0,
  Name: 'Fire extinguisher',
  Removed: 0,
  CustomFields: [
    { fieldID: 611, fieldName: 'Place', type: 1, mandatory: true, fieldValue: '', fieldList: [] },
    { fieldID: 612, fieldName: 'Serial number', type: 4, mandatory: false, fieldValue: '', fieldList: [] },
  ],
  TestReadings: [{ fieldID: PRESSURE, fieldName: 'Pressure', type: 5, mandatory: true, serviceLevels: [] }],
  ServiceLevels: [
    {
      serviceLevelID: 2,
      serviceLevelName: 'Yearly',
      failurePoints: [
        { id: 1, name: 'Pin missing', orderNum: 1, severity: 1, recommend: [{ id: 1, name: 'Fit a new pin' }] },
      ],
    },
  ],
};

/** The café with fire extinguishers to be tested, from number 71 on. */
export function harbourCafeWithExtinguishers(count: number) {
  const assets = Array.from({ length: count }, (_, at) => ({
    Id: 71 + at,
    CompanyId: 0,
    LocationID: SITE,
    AssetTypeID: EXTINGUISHER.Id,
    StartDate: DAY,
    WalkOrder: at + 1,
    Fields: [
      toField(EXTINGUISHER.CustomFields[0], `Floor ${at + 1}`),
      toField(EXTINGUISHER.CustomFields[1], `FX-${5001 + at}`),
    ],
    AttachmentFolders: [],
    ServiceLevelID: 2,
    ServiceLevelIDs: [2],
    Removed: 0,
    LastTestDate: null,
    ContractID: 0,
    ContractName: '',
  }));
  const place = { ProjectId: HARBOUR_CAFE, DepartmentId: 501, isQuote: 0 };
  return {
    ...harbourCafe(),
    assetTypes: [EXTINGUISHER],
    assets,
    departmentAssets: assets.map(asset =>
      placed(asset, EXTINGUISHER, { DepartmentAssetId: asset.Id + 9000, ...place }),
    ),
    assetTests: [],
  };
}
