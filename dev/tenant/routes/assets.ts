/*
 * Serves assets, their types and service levels, their places on cost centres and the tests done
 * there. An asset and its place are separate records: the place repeats some of the asset's values
 * and holds the current test, while `state.assetTests` keeps the history. Changes therefore run in
 * a chain, from the asset to its places, then to the job or quote that lists them. `addPlace` and
 * `recordTest` save that project last, once the place itself is saved.
 */
import { need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { list } from '../list.ts';
import { placed, toField } from '../placed-asset.ts';
import { findCostCentre, findProject, saveProject } from '../projects.ts';
import { inDays, nextId, type ServerRecord } from '../records.ts';

const TESTS_A_PAGE = 5;
/**
 * The keys also decide what counts as a test: `recordTest` treats any other result, such as -1, as
 * not tested.
 */
const RESULTS: Record<number, string> = { 0: 'Fail', 1: 'Pass' };
const PLACES = ':kind/:project/sections/:section/costCenters/:costCentre/assets';

interface Place {
  ProjectId: number;
  DepartmentId: number;
  /**
   * 1 for a quote and 0 for a job. It is stored as a number, so comparisons must convert booleans
   * first.
   */
  isQuote: number;
}

export const assetRoutes: Routes = {
  'GET setup/assetTypes': call => list(call, call.tenant.state.assetTypes, 'SharedCustomers'),
  'GET setup/assetTypes/:id': ({ tenant, params }) => ok(find(tenant.state.assetTypes, params['id'])),
  'GET setup/serviceLevels': call => list(call, call.tenant.state.serviceLevels, 'always'),

  'GET assetHistory/:id': ({ tenant, params, query }) => {
    need(query, 'offset', 'module');
    const tests = tenant.state.assetTests.filter(({ AssetID }) => AssetID === Number(params['id']));
    // The offset counts from 1, so 6 gives the tests at index 5 to 9. The newest come first,
    // because `updateHistory` puts them there.
    const first = Number(query['offset']) - 1;
    return ok(tests.slice(first, first + TESTS_A_PAGE));
  },

  'GET assets': call => {
    const { tenant, query, headers } = call;
    // A missing parameter or "-1" stands for all. Otherwise it is a list such as "12,15", which is
    // split so that 1 doesn't match 12.
    const isAsked = (id: number, ids = '-1') => ids === '-1' || ids.split(',').includes(String(id));
    const assets = tenant.state.assets.filter(
      ({ Id, LocationID }) => isAsked(LocationID, query['locationIDs']) && isAsked(Id, query['assetIDs']),
    );
    // Without the headers, `list` finds no date to compare with and also returns the assets that
    // haven't changed.
    const isWhole = query['useModifiedDate'] === '0';
    return list({ ...call, headers: isWhole ? {} : headers }, assets, 'SharedCustomers');
  },
  'GET assets/:id': ({ tenant, params }) => ok(find(tenant.state.assets, params['id'])),

  'POST assets': call => {
    const { query, body } = call;
    need(body, 'LocationID', 'AssetTypeID');
    // This comes before the asset is made, so that a wrong project or cost centre doesn't leave an
    // asset without a place.
    const place = costCentreOf(call, query['projectId'], query['departmentId'], query['isQuote'] === '1');
    const asset = addAsset(call, body);
    return ok({ Id: asset['Id'], DepartmentAssetID: addPlace(call, asset, place)['DepartmentAssetId'] });
  },

  'PATCH assets/:id': call => {
    const asset = find(call.tenant.state.assets, call.params['id']);
    changeAsset(call, asset, call.body);
    return ok({ Id: asset['Id'] });
  },

  'GET departmentAssets': call => list(call, call.tenant.state.departmentAssets),

  /** Cost centre 0 stands for all of the project. */
  [`GET ${PLACES}`]: call => {
    const { kind, project, costCentre } = call.params;
    // Jobs and quotes are told apart here as well, so a job never shows the places of a quote with
    // the same id.
    const places = call.tenant.state.departmentAssets.filter(
      ({ ProjectId, DepartmentId, isQuote }) =>
        ProjectId === Number(project) &&
        isQuote === Number(kind === 'quotes') &&
        [0, DepartmentId].includes(Number(costCentre)),
    );
    return list(call, places, 'always');
  },

  [`POST ${PLACES}`]: call => {
    const { kind, project, costCentre } = call.params;
    const place = costCentreOf(call, project, costCentre, kind === 'quotes');
    const asset = find(call.tenant.state.assets, call.body['AssetID']);
    return ok({ DepartmentAssetId: addPlace(call, asset, place)['DepartmentAssetId'] });
  },

  [`PATCH ${PLACES}/multiple`]: call => {
    const tests = call.body as ServerRecord[];
    // All places are looked up before the first test is recorded, so one unknown id refuses the
    // request without any change. `find` compares `Id`, which `placed` sets to the
    // `DepartmentAssetId`.
    const places = tests.map(test => find(call.tenant.state.departmentAssets, test['DepartmentAssetId']));
    places.forEach((place, at) => recordTest(call, place, tests[at]));
    return ok({ success: true });
  },

  /** Tests, changes and makes the assets of a cost centre. */
  'POST updateAssets': call => {
    const { tenant, body } = call;
    need(body, 'ProjectID', 'JobCardDepID', 'Assets');
    const place = costCentreOf(call, body['ProjectID'], body['JobCardDepID'], body['IsQuote']);
    const changes: ServerRecord[] = body['Assets'];
    // An `AssetID` of -1 asks for a new asset. The known ones are looked up before anything is
    // changed, so an unknown id refuses the whole update.
    const assets = changes.map(({ AssetID }) => (AssetID === -1 ? undefined : find(tenant.state.assets, AssetID)));
    const ids = changes.map((change, at) => {
      const details = readDetails(call, place, change);
      // A new asset needs `Fields` in its change. Without them the details are empty, and
      // `addAsset` refuses because no asset type is named.
      const asset = assets[at] ?? addAsset(call, details);
      if (assets[at]) changeAsset(call, asset, details);
      const { Result, Notes, TestReadings, FailurePoints, Date } = change['TestResults'];
      // A new asset is always put on the cost centre, a known one only if the app asks for it.
      if (!assets[at] || change['AddToDep']) addPlace(call, asset, place);
      // A known asset that isn't on this cost centre and wasn't added has no place. Its details
      // are changed, but its test isn't recorded.
      const tested = placeOf(call, asset, place);
      if (tested)
        recordTest(call, tested, {
          ServiceLevelID: change['ServiceLevelID'],
          TestResult: Result,
          Date,
          Notes,
          TestReadings: TestReadings.map(({ ID, Result }: ServerRecord) => ({ id: ID, value: Result })),
          FailurePoints: FailurePoints.map(({ ID, Recommendations }: ServerRecord) => ({
            id: ID,
            ticked: true,
            recommend: Recommendations.map(({ ID }: ServerRecord) => ({ id: ID, ticked: true })),
          })),
        });
      // The answers keep the order of the changes, and `ID` hands back the app's own id, so that
      // it can match a new asset to the one it sent.
      return { ID: change['ID'] ?? '', tarVEXID: asset['Id'] };
    });
    return ok(ids);
  },
};

function find(records: ServerRecord[], id: string | number): ServerRecord {
  // Ids from the path are text, while records hold numbers.
  const record = records.find(({ Id }) => Id === Number(id));
  if (!record) throw new Refusal(422, 'This asset or asset type does not exist.');
  return record;
}

function costCentreOf(call: Call, project: string | number, costCentre: string | number, isQuote: boolean) {
  const place = { ProjectId: Number(project), DepartmentId: Number(costCentre), isQuote: Number(isQuote) };
  // The result isn't needed. The two calls are here to refuse a project or cost centre that
  // doesn't exist.
  findCostCentre(findProject(call, place.ProjectId, isQuote), place.DepartmentId);
  return place;
}

/** The details of one asset from an update of several, in the form that a single update has. */
function readDetails(call: Call, { ProjectId, DepartmentId, isQuote }: Place, change: ServerRecord): ServerRecord {
  // Empty details make `changeAsset` keep everything as it is, so an update can consist of a test
  // alone.
  if (!change['Fields']) return {};
  // The app sends neither the location nor the field names in the form needed here. They come from
  // the cost centre's site and from the asset type.
  const { costCentre } = findCostCentre(findProject(call, ProjectId, !!isQuote), DepartmentId);
  const { CustomFields } = find(call.tenant.state.assetTypes, change['AssetTypeID']);
  return {
    ...change,
    LocationID: costCentre['SiteID'],
    WalkOrder: change['DisplayOrder'],
    ContractID: change['contractID'],
    Fields: change['Fields'].map(({ ID, Value }: ServerRecord) =>
      toField(
        CustomFields.find(({ fieldID }: ServerRecord) => fieldID === ID),
        Value,
      ),
    ),
  };
}

function addAsset({ tenant }: Call, details: ServerRecord): ServerRecord {
  const { assets, assetTypes } = tenant.state;
  const type = find(assetTypes, details['AssetTypeID']);
  const level = details['ServiceLevelID'];
  // For a type with the levels 1, 2 and 3 and a chosen level 2, the asset gets all three if
  // `AutoAddServiceLevels` is set, otherwise only 2. With no level chosen, that list is empty.
  const levels = type['ServiceLevels'].map(({ serviceLevelID }: ServerRecord) => serviceLevelID);
  return tenant.save(assets, {
    Id: nextId(assets),
    CompanyId: type['CompanyId'],
    LocationID: details['LocationID'],
    AssetTypeID: type['Id'],
    StartDate: details['StartDate'] ?? inDays(0),
    WalkOrder: details['WalkOrder'],
    Fields: details['Fields'] ?? [],
    AttachmentFolders: [],
    ServiceLevelID: level,
    ServiceLevelIDs: details['AutoAddServiceLevels'] ? levels : [level].filter(Boolean),
    Removed: 0,
    LastTestDate: null,
    ContractID: details['ContractID'] ?? 0,
    ContractName: '',
  });
}

/** Changes the given fields of an asset, also in its records on cost centres. The other fields stay as they are. */
function changeAsset({ tenant }: Call, asset: ServerRecord, { Fields = [], WalkOrder, ContractID }: ServerRecord) {
  const { assets, departmentAssets } = tenant.state;
  // Later entries win, and each field keeps its position. Fields 1: A and 2: B, changed by 2: C
  // and 3: D, become 1: A, 2: C and 3: D.
  const fields = new Map([...asset['Fields'], ...Fields].map(field => [field.fieldID, field]));
  asset['Fields'] = [...fields.values()];
  // Only null or a missing value keeps the old one, so a `WalkOrder` of 0 is taken over.
  asset['WalkOrder'] = WalkOrder ?? asset['WalkOrder'];
  asset['ContractID'] = ContractID ?? asset['ContractID'];
  tenant.save(assets, asset);
  // The places hold their own copies of these values, which would go stale if only the asset were
  // saved.
  for (const place of departmentAssets)
    if (place['AssetID'] === asset['Id'])
      tenant.save(departmentAssets, {
        ...place,
        CustomFields: asset['Fields'],
        WalkOrder: asset['WalkOrder'],
        ContractID: asset['ContractID'],
      });
}

const placeOf = ({ tenant }: Call, asset: ServerRecord, { DepartmentId }: Place) =>
  tenant.state.departmentAssets.find(
    place => place['AssetID'] === asset['Id'] && place['DepartmentId'] === DepartmentId,
  );

/** Puts an asset on a cost centre, unless it is there already. */
function addPlace(call: Call, asset: ServerRecord, costCentre: Place): ServerRecord {
  const { assetTypes, departmentAssets } = call.tenant.state;
  const known = placeOf(call, asset, costCentre);
  // Adding twice returns the first place with its id and test, so a repeated request doesn't make
  // a duplicate.
  if (known) return known;
  const DepartmentAssetId = nextId(departmentAssets);
  const type = find(assetTypes, asset['AssetTypeID']);
  const place = call.tenant.save(departmentAssets, placed(asset, type, { DepartmentAssetId, ...costCentre }));
  // The place must be saved first, because `saveProject` lists the project's parts from the
  // tenant's state.
  saveProject(call, findProject(call, costCentre.ProjectId, !!costCentre.isQuote));
  return place;
}

function recordTest(call: Call, place: ServerRecord, test: ServerRecord): void {
  const { tenant, user } = call;
  const { assets, departmentAssets } = tenant.state;
  const readings: ServerRecord[] = test['TestReadings'] ?? [];
  const isTested = test['TestResult'] in RESULTS;
  // The place itself is changed. Its list of readings stays as the asset type gave it: a reading
  // that the test leaves out keeps its value, and one with an unknown id is ignored.
  Object.assign(place, {
    ServiceLevelID: test['ServiceLevelID'],
    TestResult: test['TestResult'],
    Notes: test['Notes'],
    TestReadings: place['TestReadings'].map((reading: ServerRecord) => ({
      ...reading,
      value: readings.find(({ id }) => id === reading['id'])?.['value'] ?? reading['value'],
    })),
    FailurePoints: test['FailurePoints'] ?? [],
    TestedEmployeeID: isTested ? user['Id'] : -1,
  });
  // Without a pass or fail, the date of the last real test stays, both on the place and on the
  // asset.
  if (isTested) {
    place['LastTestDate'] = test['Date'] ?? inDays(0);
    tenant.save(assets, { ...find(assets, place['AssetID']), LastTestDate: place['LastTestDate'] });
  }
  tenant.save(departmentAssets, place);
  const project = findProject(call, place['ProjectId'], !!place['isQuote']);
  saveProject(call, project);
  // This needs the updated place, since the history copies its result, readings and failure
  // points. An entry is also made without a pass or fail, as 'No Test'.
  updateHistory(call, place, project['RequestNo']);
}

/** Puts a test on top of the asset's history. It replaces an earlier test on the same cost centre. */
function updateHistory({ tenant, user }: Call, place: ServerRecord, JobName: string): void {
  const { state } = tenant;
  const { AssetID, ProjectId, DepartmentId, DepartmentAssetId, ServiceLevelID, Notes, TestResult } = place;
  const test = {
    AssetID,
    JobID: ProjectId,
    JobName,
    DepartmentID: DepartmentId,
    DepartmentAssetID: DepartmentAssetId,
    Notes,
    TestResult: RESULTS[TestResult] ?? 'No Test',
    TestRecordDate: inDays(0),
    TestRecordEmployee: user['Name'],
    ServiceLevelID,
    ServiceLevelName: state.serviceLevels.find(({ Id }) => Id === ServiceLevelID)?.['Name'] ?? '',
    TestReadings: place['TestReadings'].map(({ id, name, value }: ServerRecord) => ({ fieldID: id, name, value })),
    FailurePoints: place['FailurePoints'],
  };
  // The id stands for one asset on one cost centre, so its tests elsewhere stay in the history.
  const others = state.assetTests.filter(other => other['DepartmentAssetID'] !== DepartmentAssetId);
  // The list is replaced, not changed, so it must be read from the state again after a test.
  state.assetTests = [test, ...others];
}
