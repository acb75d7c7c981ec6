/*
 * Builds the record that ties an asset to a cost centre, and the form in which an asset stores a
 * custom field. A new record starts untested, with -1 as result and employee and with empty
 * readings named after the asset type's.
 */
import type { ServerRecord } from './records.ts';

/** The record of an asset on a cost centre, where it is to be tested. */
export const placed = (asset: ServerRecord, type: ServerRecord, place: ServerRecord): ServerRecord => ({
  ...place,
  Id: place['DepartmentAssetId'],
  AssetID: asset['Id'],
  CompanyID: asset['CompanyId'],
  AssetTypeID: type['Id'],
  ServiceLevelID: asset['ServiceLevelID'],
  ServiceLevelIDs: asset['ServiceLevelIDs'],
  TestReadings: type['TestReadings'].map(({ fieldID, fieldName }: ServerRecord) => ({
    id: fieldID,
    name: fieldName,
    value: '',
  })),
  FailurePoints: [],
  CustomFields: asset['Fields'],
  WalkOrder: asset['WalkOrder'],
  LastTestDate: asset['LastTestDate'],
  TestedEmployeeID: -1,
  TestResult: -1,
  Notes: '',
  ContractID: asset['ContractID'],
  ContractName: asset['ContractName'],
});

/**
 * A missing value stays null in `value`, but `searchValue` is always text in lower case.
 */
export const toField = ({ fieldID, fieldName }: ServerRecord, value: string | null): ServerRecord => ({
  fieldID,
  name: fieldName,
  value,
  searchValue: (value ?? '').toLowerCase(),
});
