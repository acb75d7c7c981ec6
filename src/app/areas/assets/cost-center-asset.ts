import { Field } from '../../base/store/fields';
import { list, local, model, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { TEST_UNTESTED, testResultOf } from '../projects/test-result';

const readResult = (value: unknown): number => testResultOf(value) ?? TEST_UNTESTED;

/** An asset on a cost centre of a job or quote, with its latest test there. */
export class CostCenterAsset extends model(
  {
    id: uuid(),
    /** Of the asset's place on the cost centre. */
    tarVEXId: number('DepartmentAssetId', null),
    /** Of the asset itself. */
    assetID: number('AssetID', null),
    /** The asset's local id, where it was put on the cost centre from this device. */
    assetLocalID: local<string | null>(),
    projectID: number('ProjectId', null),
    costcenterID: number('DepartmentId', null).as('CostCenterID'),
    assetTypeID: number('AssetTypeID', null),
    /** Only in a list of assets. */
    assetTypeName: local<string>(),
    isQuote: number('isQuote'),
    /** What this test is for. */
    serviceLevelID: number('ServiceLevelID', null),
    /** What the asset can be tested for. */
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
    /** Its place in the list that it was read from. */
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
