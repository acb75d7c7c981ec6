import { translatable } from '../../base/basics/translatable';
import { list, model, number, text } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';

/** The types of custom fields and test readings. */
export const FIELD_LIST = 0;
export const FIELD_TEXT = 1;
export const FIELD_DATE = 2;
export const BARCODE_TEXT = 4;
export const FIELD_TYPE_NUMERIC = 5;

/** What people read for the `severity` of a failure point; -1 is none. */
export const FAILURE_POINT_SEVERITIES: Record<number, string> = translatable({
  0: 'Non-Critical',
  1: 'Critical',
  2: 'Non-Compliant',
  3: 'Non-Conformant',
});

/** A kind of asset: the fields that describe it, and what is read and found at its tests. */
export class AssetType extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  name: text('Name', ' '),
  companyId: number('CompanyId', null).as('ComanyId'),
  customFields: list<ServerRecord>('CustomFields'),
  testReadings: list<ServerRecord>('TestReadings'),
  /** The service levels for which its assets are tested, each with the failure points that such a test may find. */
  serviceLevels: list<ServerRecord>('ServiceLevels').as('ServiceLevelss', 'ServiceLevels'),
  removed: number('Removed', null),
}) {}
