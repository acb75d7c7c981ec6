import { Field } from '../../base/store/fields';
import { list, local, model, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { TEST_UNTESTED, testResultOf } from '../projects/test-result';

const readResult = (value: unknown): number => testResultOf(value) ?? TEST_UNTESTED;

/** An asset on a cost centre of a job or quote, with its latest test there. */
export class CostCenterAsset extends model(
  {
    id: uuid(),
    /** The server's id of the asset's place on the cost centre. */
    tarVEXId: number('DepartmentAssetId', null),
    /** The server's id of the asset itself. */
    assetID: number('AssetID', null),
    /** The local id of the asset itself, if it was put on the cost centre from this device. */
    assetLocalID: local<string | null>(),
    projectID: number('ProjectId', null),
    costcenterID: number('DepartmentId', null).as('CostCenterID'),
    assetTypeID: number('AssetTypeID', null),
    /** The name of the asset's type. An asset that wasn't read as part of a list may lack it. */
    assetTypeName: local<string>(),
    isQuote: number('isQuote'),
    /** The service level that the test is for. */
    serviceLevelID: number('ServiceLevelID', null),
    /** The service levels for which the asset can be tested. */
    serviceLevelIDs: list<number>('ServiceLevelIDs'),
    testReadings: list<{ id: number; name: string; value: string }>('TestReadings'),
    failurePoints: list<ServerRecord>('FailurePoints'),
    fields: list<ServerRecord>('CustomFields').as('CustomFields'),
    walkOrder: number('WalkOrder', null),
    projectLastDate: text('LastTestDate').as('LastTestDate'),
    testedEmployeeID: number('TestedEmployeeID', null),
    testResult: new Field('TestResult', () => TEST_UNTESTED, readResult, readResult),
    /** 1 while the server hasn't confirmed what was changed here. */
    draft: number('draft'),
    /** The asset's place in the list that it was read from, counted from 1. */
    RowNum: number('RowNum', null),
    companyId: number('CompanyID'),
    notes: text('Notes'),
    contractId: number('ContractID', null).as('ContractID'),
    contractName: text('ContractName'),
  },
  'setAssetTypeID',
) {
  setAssetTypeID(assetTypeID: number | null): number | null {
    this.assetTypeID = assetTypeID;
    return assetTypeID;
  }
}
