/*
 * Builds the sample assets of two sites, with their types, their places on jobs and the test
 * history of one valve. Small helpers assemble the type definitions once, when the module loads;
 * sampleAssets then combines them with the rows of ASSETS and books them on the jobs in JOBS.
 * Asset ids come from the position of a row, so the order of the rows matters to the history,
 * which belongs to the first one. The tables refer to each other by id, and an id that isn't found
 * makes the lookup throw.
 */
import { placed, toField } from '../placed-asset.ts';
import { inDays, type ServerRecord } from '../records.ts';

const HALF_YEARLY = 1;
const YEARLY = 2;
const FIVE_YEARLY = 3;

const SERVICE_LEVELS = [
  { Id: HALF_YEARLY, Name: 'Half-yearly', Years: 0, Months: 6, Days: 0 },
  { Id: YEARLY, Name: 'Yearly', Years: 1, Months: 0, Days: 0 },
  { Id: FIVE_YEARLY, Name: 'Every five years', Years: 5, Months: 0, Days: 0 },
];

/** The kinds of custom fields and readings. */
const [LIST, TEXT, DATE, BARCODE, NUMBER] = [0, 1, 2, 4, 5];

/**
 * The value stays empty here because this describes the field of a type. The values of an asset
 * are paired with these descriptions later.
 */
const field = (fieldID: number, fieldName: string, type: number, mandatory = false, choices: string[] = []) => ({
  fieldID,
  fieldName,
  type,
  mandatory,
  fieldValue: '',
  fieldList: choices.map(listName => ({ listName })),
});

/** A reading that is mandatory at the given service levels, or at all of them if none is given. */
const reading = (fieldID: number, fieldName: string, type: number, serviceLevels: number[] = []) => ({
  ...field(fieldID, fieldName, type, true, type === LIST ? ['Yes', 'No'] : []),
  serviceLevels,
});

/**
 * One number serves as id, as position and as the id of the only recommendation. Only a severity
 * of 1 is critical; 0 and 2 aren't.
 */
const failurePoint = (id: number, name: string, severity: number, recommendation: string) => ({
  id,
  name,
  orderNum: id,
  severity,
  critical: severity === 1,
  ticked: false,
  recommend: [{ id, name: recommendation, ticked: false }],
});

/**
 * The levels of a type share one array of failure points, so changing it through one level would
 * change it for the others too. An id must be in SERVICE_LEVELS, or the module fails to load.
 */
const serviceLevels = (ids: number[], failurePoints: ServerRecord[]) =>
  ids.map(id => ({
    serviceLevelID: id,
    serviceLevelName: SERVICE_LEVELS.find(({ Id }) => Id === id)!.Name,
    failurePoints,
  }));

const MIXING_VALVE = 1;
const BACKFLOW_PREVENTER = 2;
const HOT_WATER_UNIT = 3;

/**
 * Field, reading and failure point ids are unique across the types, not just within one. The order
 * of CustomFields is binding, since the rows in ASSETS give their values by position. The first
 * service level of a type becomes the current one of its assets.
 */
const TYPES = [
  {
    Id: MIXING_VALVE,
    Name: 'Thermostatic mixing valve',
    CustomFields: [
      field(11, 'Room', TEXT, true),
      field(12, 'Size', LIST, false, ['15 mm', '20 mm']),
      field(13, 'Serial number', BARCODE),
      field(14, 'Installed', DATE),
    ],
    TestReadings: [
      reading(1, 'Outlet temperature', NUMBER),
      reading(2, 'Shuts off without cold water', LIST, [YEARLY]),
    ],
    ServiceLevels: serviceLevels(
      [HALF_YEARLY, YEARLY],
      [
        failurePoint(1, 'Outlet too hot', 1, 'Replace the cartridge'),
        failurePoint(2, 'Strainer blocked', 0, 'Clean the strainers'),
      ],
    ),
  },
  {
    Id: BACKFLOW_PREVENTER,
    Name: 'Backflow preventer',
    CustomFields: [
      field(21, 'Room', TEXT, true),
      field(22, 'Size', LIST, false, ['25 mm', '50 mm', '80 mm']),
      field(23, 'Serial number', BARCODE),
    ],
    TestReadings: [reading(3, 'First check valve, kPa', NUMBER), reading(4, 'Relief valve opens at, kPa', NUMBER)],
    ServiceLevels: serviceLevels([YEARLY], [failurePoint(3, 'Check valve leaks', 2, 'Fit a repair kit')]),
  },
  {
    Id: HOT_WATER_UNIT,
    Name: 'Hot water unit',
    CustomFields: [field(31, 'Room', TEXT, true), field(32, 'Litres', NUMBER), field(33, 'Serial number', BARCODE)],
    TestReadings: [reading(5, 'Storage temperature', NUMBER)],
    ServiceLevels: serviceLevels(
      [YEARLY, FIVE_YEARLY],
      [
        failurePoint(4, 'Relief valve drips', 0, 'Replace the relief valve'),
        failurePoint(5, 'Anode used up', 0, 'Replace the anode'),
      ],
    ),
  },
];

const ST_BRIGID = 512;
const MORETON_STRATA = 508;
const ROOMS = ['Room 1', 'Room 2', 'Room 3', 'Room 4', 'Room 5', 'Room 6', 'Room 7', 'Nurses’ station'];

// Each asset: its site, its type, and the values of its custom fields.
const ASSETS: [site: number, type: number, values: string[]][] = [
  ...ROOMS.map((room, at): (typeof ASSETS)[0] => [
    ST_BRIGID,
    MIXING_VALVE,
    [room, '15 mm', `TMV-${4101 + at}`, inDays(-1122)],
  ]),
  [ST_BRIGID, MIXING_VALVE, ['Laundry', '20 mm', 'TMV-3007', inDays(-2050)]],
  [ST_BRIGID, HOT_WATER_UNIT, ['Plant room', '400', 'HWU-88120']],
  [MORETON_STRATA, BACKFLOW_PREVENTER, ['Basement, pump room', '50 mm', 'BFP-20118']],
  [MORETON_STRATA, BACKFLOW_PREVENTER, ['Roof garden', '25 mm', 'BFP-20119']],
];
/**
 * The eight rooms take 901 to 908, the laundry 909, the hot water unit 910 and the backflow
 * preventers 911 and 912. A row put before the first room would hand the test history to another
 * asset.
 */
const FIRST_VALVE = 901;

// The job and cost centre on which the assets of a type are to be tested. The hot water unit isn't booked.
const JOBS: Record<number, { ProjectId: number; DepartmentId: number }> = {
  [MIXING_VALVE]: { ProjectId: 1008, DepartmentId: 10081 },
  [BACKFLOW_PREVENTER]: { ProjectId: 1005, DepartmentId: 10052 },
};

// Each test: the outlet temperature in degrees, the result, and what the plumber noted.
const TESTS = [
  [44.5, 'Pass', ''],
  [45, 'Pass', ''],
  [44, 'Pass', 'New cartridge holds.'],
  [53, 'Fail', 'Scalds. Shut off until the cartridge is replaced.'],
  [null, 'No Test', 'Room was occupied.'],
  [45.5, 'Pass', ''],
  [44.5, 'Pass', 'Installed.'],
] as const;

/** The assets of two sites, most of them to be tested on this week's jobs. */
export function sampleAssets({ sites }: { sites: ServerRecord[] }) {
  // The sites must include this one, or destructuring throws. Its company owns the asset types and
  // the assets of both sites.
  const { CompanyId } = sites.find(({ Id }) => Id === ST_BRIGID)!;
  // Each call makes new type objects, but the nested fields, readings and levels remain those of
  // the module.
  const assetTypes: ServerRecord[] = TYPES.map(type => ({ ...type, CompanyId, Removed: 0 }));
  const typeOf = (id: number) => assetTypes.find(({ Id }) => Id === id)!;

  // The first value goes with the first custom field, and so on, so a row may not have more values
  // than its type has fields. LastTestDate of the first asset is 30 days back to agree with the
  // latest entry of its test history.
  const assets: ServerRecord[] = ASSETS.map(([LocationID, AssetTypeID, values], at) => {
    const { CustomFields, ServiceLevels } = typeOf(AssetTypeID);
    const levels = ServiceLevels.map(({ serviceLevelID }: ServerRecord) => serviceLevelID);
    return {
      Id: FIRST_VALVE + at,
      CompanyId,
      LocationID,
      AssetTypeID,
      StartDate: inDays(-1122),
      WalkOrder: at + 1,
      Fields: values.map((value, index) => toField(CustomFields[index], value)),
      AttachmentFolders: [],
      ServiceLevelID: levels[0],
      ServiceLevelIDs: levels,
      Removed: 0,
      LastTestDate: inDays(at ? -182 : -30),
      ContractID: 0,
      ContractName: '',
    };
  });

  // A type without a job yields an empty array, which flatMap drops, so the hot water unit gets no
  // place. The ids start at 901 + 9000 = 9901, just above the 9900 from which the past tests count
  // down.
  const departmentAssets = assets.flatMap(asset => {
    const job = JOBS[asset['AssetTypeID']];
    const place = { DepartmentAssetId: asset['Id'] + 9000, isQuote: 0, ...job };
    return job ? placed(asset, typeOf(asset['AssetTypeID']), place) : [];
  });

  // Tests lie 182 days apart: the seventh is 30 + 6 * 182 = 1122 days back, the very day in
  // StartDate, hence its note. Job and cost centre ids fall in step, from 980 and 9801 to 920 and
  // 9201. Where degrees is null nothing was measured, so employee, service level and readings stay
  // empty. The failed test names failure point 1 and reading 1 as the mixing valve defines them.
  return {
    serviceLevels: SERVICE_LEVELS.map(level => ({ ...level, CompanyId: 0, Archived: false })) as ServerRecord[],
    assetTypes,
    assets,
    /** The assets on the cost centres of jobs and quotes, each with its test. */
    departmentAssets,
    /** The half-yearly tests of the first mixing valve, the latest first. */
    assetTests: TESTS.map(([degrees, TestResult, Notes], at) => ({
      AssetID: FIRST_VALVE,
      JobID: 980 - at * 10,
      JobName: 'Thermostatic mixing valves',
      DepartmentID: 9801 - at * 100,
      DepartmentAssetID: 9900 - at,
      Notes,
      TestResult,
      TestRecordDate: inDays(-30 - at * 182),
      TestRecordEmployee: degrees ? 'Sam Taylor' : '',
      ServiceLevelName: degrees ? 'Half-yearly' : '',
      ServiceLevelID: degrees ? HALF_YEARLY : 0,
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
