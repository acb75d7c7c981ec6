import { converted, list, model, number, text, value } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';

/** One of the tests that an asset has had. */
export class AssetHistory extends model({
  jobId: number('JobID', null),
  jobName: text('JobName'),
  /** The id of the cost centre where the asset was tested. */
  departmentId: number('DepartmentID', null),
  notes: converted('Notes', notes => (notes as string | null | undefined) ?? ''),
  testResult: value<'Pass' | 'Fail' | 'No Test' | ''>('TestResult', ''),
  testRecordDate: text('TestRecordDate'),
  testRecordEmployee: text('TestRecordEmployee'),
  serviceLevelName: text('ServiceLevelName'),
  serviceLevelID: number('ServiceLevelID', null),
  testReadings: list<ServerRecord>('TestReadings'),
  failurePoints: list<ServerRecord>('FailurePoints'),
  /** The id of the asset's place on the cost centre, to which the test's attachments belong. */
  departmentAssetID: number('DepartmentAssetID', null),
}) {}
