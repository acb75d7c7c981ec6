import { inDays } from './company.ts';
import type { ServerRecord } from './sample.ts';

const MIXING_VALVE = 901;

// Degrees, result, what the plumber noted.
const TESTS = [
  [44.5, 'Pass', ''],
  [45, 'Pass', ''],
  [44, 'Pass', 'New cartridge holds.'],
  [53, 'Fail', 'Scalds. Shut off until the cartridge is replaced.'],
  [null, 'No Test', 'Room was occupied.'],
  [45.5, 'Pass', ''],
  [44.5, 'Pass', 'Installed.'],
] as const;

/** What was found every half year, the latest first, at a mixing valve of St Brigid Aged Care. */
export function sampleAssets() {
  return {
    assetTests: TESTS.map(([degrees, TestResult, Notes], at) => ({
      AssetID: MIXING_VALVE,
      JobID: 980 - at * 10,
      JobName: 'Thermostatic mixing valves',
      DepartmentID: 9801 - at * 100,
      DepartmentAssetID: 9900 - at,
      Notes,
      TestResult,
      TestRecordDate: inDays(-30 - at * 182),
      TestRecordEmployee: degrees ? 'Sam Taylor' : '',
      ServiceLevelName: degrees ? 'Half-yearly' : '',
      ServiceLevelID: degrees ? 1 : 0,
      TestReadings: degrees
        ? [{ fieldID: 1, name: 'Outlet temperature', value: String(degrees), mandatory: true, isDateFeild: false }]
        : [],
      FailurePoints:
        TestResult === 'Fail'
          ? [{ id: 1, name: 'Outlet too hot', recommend: [{ id: 1, name: 'Replace the cartridge' }] }]
          : [],
    })) as ServerRecord[],
  };
}
