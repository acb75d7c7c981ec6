import { placed } from '../../dev/tenant/placed-asset.ts';
import { inDays } from '../../dev/tenant/sample/company.ts';
import { HARBOUR_CAFE, harbourCafe } from './harbour-cafe.ts';

const EXTINGUISHER = 3;
export const PRESSURE = 901;
const SITE = 507;
const COST_CENTRE = 501;
export const FIRST = 5000;
const YEARLY = 2;

const type = {
  Id: EXTINGUISHER,
  CompanyId: 0,
  Name: 'Fire extinguisher',
  CustomFields: ['Location', 'Serial no.', 'Make'].map((fieldName, at) => ({
    fieldID: 31 + at,
    fieldName,
    mandatory: false,
    fieldValue: '',
    fieldList: [],
    type: at === 1 ? 4 : 1,
  })),
  TestReadings: [
    { fieldID: PRESSURE, fieldName: 'Pressure', type: 5, mandatory: true, fieldList: [], serviceLevels: [] },
  ],
  ServiceLevels: [{ serviceLevelID: YEARLY, serviceLevelName: 'Yearly', failurePoints: [] }],
  Removed: 0,
};

/**
 * The café as a large site with many fire extinguishers. The first `toTest` of them are to be tested on the plumber's
 * job.
 */
export function fireSite(all: number, toTest: number) {
  const assets = Array.from({ length: all }, (_, at) => ({
    Id: FIRST + at,
    CompanyId: 0,
    LocationID: SITE,
    AssetTypeID: EXTINGUISHER,
    StartDate: inDays(-900),
    WalkOrder: at + 1,
    Fields: [`Level ${Math.floor(at / 40)}, door ${(at % 40) + 1}`, `FX-${10000 + at}`, 'CO2 5 kg'].map(
      (value, field) => ({
        fieldID: 31 + field,
        name: type.CustomFields[field].fieldName,
        value,
        searchValue: value.toLowerCase(),
      }),
    ),
    AttachmentFolders: [],
    ServiceLevelID: YEARLY,
    ServiceLevelIDs: [YEARLY],
    Removed: 0,
    LastTestDate: inDays(-360),
    ContractID: 0,
    ContractName: '',
  }));
  const place = { ProjectId: HARBOUR_CAFE, DepartmentId: COST_CENTRE, isQuote: 0 };
  return {
    ...harbourCafe(),
    assetTypes: [type],
    assets,
    departmentAssets: assets
      .slice(0, toTest)
      .map(asset => placed(asset, type, { DepartmentAssetId: asset.Id + 10_000, ...place })),
    assetTests: [],
  };
}
