import { done, need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { toInvoicing } from '../invoicing.ts';
import { foundPage, list, recordsOf } from '../list.ts';
import { findCostCentre, findProject, projectsOf, saveProject } from '../projects.ts';
import { add, nextId, SCHEDULE, type ServerRecord } from '../records.ts';
import { takeFromStock } from '../stock.ts';

/** Statuses that no company defines. The app logs them when midnight comes during work or travel. */
const MIDNIGHT_STATUSES = [40, 41];

/** The fields that a search for jobs looks through. */
const SEARCHED = ['Id', 'CustomerName', 'RequestNo', 'SiteName', 'SiteAddress'];
/** From this stage on, a job is complete. */
const COMPLETE = 4;

type Order = (a: ServerRecord, b: ServerRecord) => number;
const byDueDate: Order = (a, b) => a['DueDate'].localeCompare(b['DueDate']);
const byId: Order = (a, b) => a['Id'] - b['Id'];
const NEWEST_FIRST: Order = (a, b) => byId(b, a);

/** The sort orders of a search, by the number that the app sends. */
const ORDERS: Record<string, Order | undefined> = {
  1: byDueDate,
  2: (a, b) => byDueDate(b, a),
  3: NEWEST_FIRST,
  4: byId,
};

export const workRoutes: Routes = {
  'GET projects': call => {
    const { query, user } = call;
    const projects = projectsOf(call, isSet(query['quotes']));
    const isMine = ({ Id, Technician, IsQuote }: ServerRecord) =>
      Technician === user['Id'] ||
      mySchedules(call).some(one => one['ProjectId'] === Id && (one['ScheduleType'] === SCHEDULE.quote) === IsQuote);
    return list(call, isSet(query['isSearch']) ? projects : projects.filter(isMine));
  },

  'GET projects/:id': call => {
    const id = Number(call.params['id']);
    const { quotes } = call.query;
    // Before mobile API 11.0, the app doesn't say whether it wants a job or a quote.
    const isQuote = quotes === undefined ? !projectsOf(call, false).some(({ Id }) => Id === id) : isSet(quotes);
    return ok(findProject(call, id, isQuote));
  },

  'GET searchJobs': call => {
    const { query, tenant, user } = call;
    need(query, 'loadPage', 'module', 'showCompleted');
    const { search = '', showAssigned, showScheduled, fromDate, toDate, zoneID } = query;
    const isQuote = isSet(query['quotes']);
    const isMine = ({ Id }: ServerRecord) =>
      mySchedules(call).some(one => one['ProjectId'] === Id && (one['ScheduleType'] === SCHEDULE.quote) === isQuote);
    const isInZone = ({ SiteID }: ServerRecord) =>
      tenant.state.sites.some(({ Id, ZoneId }) => Id === SiteID && ZoneId === Number(zoneID));
    const found = recordsOf(call, projectsOf(call, isQuote)).filter(
      project =>
        SEARCHED.some(field => String(project[field]).toLowerCase().includes(search.toLowerCase())) &&
        (isSet(query['showCompleted']) || project['Stage'] < COMPLETE) &&
        (!isSet(showAssigned) || project['Technician'] === user['Id']) &&
        (!isSet(showScheduled) || isMine(project)) &&
        (!fromDate || project['DueDate'] >= fromDate) &&
        (!toDate || project['DueDate'] <= toDate) &&
        (!Number(zoneID) || isInZone(project)),
    );
    return foundPage(
      found.toSorted(ORDERS[query['orderBy'] ?? ''] ?? NEWEST_FIRST).map(project => ({
        tarVEXId: project['Id'],
        customerName: project['CustomerName'],
        jobName: project['RequestNo'],
        siteName: project['SiteName'],
        siteAddress: project['SiteAddress'],
        dueDate: project['DueDate'],
        stage: project['Stage'],
      })),
      query['loadPage'],
    );
  },

  'GET schedules': call => {
    const isActivity = isSet(call.query['activity']);
    const schedules = mySchedules(call).filter(
      ({ ScheduleType }) => (ScheduleType === SCHEDULE.activity) === isActivity,
    );
    const answer = list(call, schedules, isActivity ? 'SharedDefaults' : undefined);
    return { ...answer, body: (answer.body as ServerRecord[]).map(asSent) };
  },

  /**
   * A technician's day or days: his schedules with their jobs and quotes, and the jobs and quotes that are assigned to
   * him and due.
   */
  'GET serviceAgenda': call => {
    const { query, user } = call;
    if (!query['startDate']) need(query, 'date');
    const { startDate = query['date'], endDate = startDate, updateJob } = query;
    const isThen = (date: string) => date >= startDate! && date <= endDate!;
    const schedules = mySchedules(call).filter(({ Date }) => isThen(Date));
    const isActivity = ({ ScheduleType }: ServerRecord) => ScheduleType === SCHEDULE.activity;
    const Schedules = recordsOf(
      call,
      schedules.filter(schedule => !isActivity(schedule)),
    );
    const projects = (isQuote: boolean) =>
      recordsOf(call, projectsOf(call, isQuote)).filter(
        ({ Id, Closed, Technician, DueDate }) =>
          Schedules.some(one => one['ProjectId'] === Id && (one['ScheduleType'] === SCHEDULE.quote) === isQuote) ||
          (!Closed && Technician === user['Id'] && isThen(DueDate)),
      );
    const isRunning = ({ Id }: ServerRecord) => Id === Number(updateJob);
    return ok({
      Projects: projects(false),
      Quotes: projects(true),
      Schedules: Schedules.map(asSent),
      ActivitySchedules: recordsOf(call, schedules.filter(isActivity), 'SharedDefaults').map(asSent),
      updatedJob: recordsOf(call, projectsOf(call, isSet(query['updateProjectType']))).find(isRunning) ?? null,
    });
  },

  'GET projectTechnicians': call => {
    const { tenant, query } = call;
    need(query, 'jobId', 'date');
    const job = findProject(call, Number(query['jobId']), false);
    const schedules = tenant.state.schedules.filter(
      ({ ProjectId, ScheduleType, Date }) =>
        ProjectId === job['Id'] && ScheduleType === SCHEDULE.job && Date === query['date'],
    );
    const Technicians: Record<string, ServerRecord[]> = {};
    for (const { EmployeeID, AssociatedId, Blocks } of schedules) {
      const name = tenant.state.employees.find(({ Id }) => Id === EmployeeID)?.['Name'];
      const { section, costCentre } = findCostCentre(job, AssociatedId);
      (Technicians[`${name}-${EmployeeID}`] ??= []).push(
        ...Blocks.filter(({ IsJobCard }: ServerRecord) => !IsJobCard).map((block: ServerRecord) => ({
          startTime: block['StartTime'],
          endTime: block['EndTime'],
          sectionName: section['SectionName'],
          costCenterName: costCentre['DepartmentName'],
        })),
      );
    }
    return ok({ Technicians });
  },

  /**
   * The time that others have recorded on a cost centre that day: technicians, contractors and plant. Somebody who is
   * only booked is listed, too, with notes but without time.
   */
  'GET otherTechniciansTimes': call => {
    const { query, tenant, user } = call;
    need(query, 'projectID', 'date', 'costcentreID', 'isQuote');
    const project = findProject(call, Number(query['projectID']), isSet(query['isQuote']));
    findCostCentre(project, Number(query['costcentreID']));
    const { schedules, employees, plants } = tenant.state;
    const timeOf = (time: string) => time.slice('YYYY-MM-DD '.length);
    const TechnicianSchedules = schedules
      .filter(
        ({ EmployeeID, AssociatedId, Date, Blocks }) =>
          EmployeeID !== user['Id'] &&
          AssociatedId === Number(query['costcentreID']) &&
          Date === query['date'] &&
          Blocks.length,
      )
      .map(asSent)
      .map(({ EmployeeID, WorkOrderNotes, Blocks }) => ({
        id: EmployeeID,
        name: [...employees, ...plants].find(({ Id }) => Id === EmployeeID)?.['Name'],
        workNotes: WorkOrderNotes,
        scheduleBlocks: Blocks.filter(({ IsJobCard }: ServerRecord) => IsJobCard).map((block: ServerRecord) => ({
          startTime: timeOf(block['StartTime']),
          endTime: timeOf(block['EndTime']),
          labourTypeId: block['LabourTypeId'],
        })),
      }));
    return ok({ TechnicianSchedules });
  },

  /**
   * Stores the time card of a day in place of the earlier one. On a colleague's schedule, each block only replaces a
   * recorded one with the same start.
   */
  'POST jobCards': call => {
    const { tenant, body, user } = call;
    if (body['OtherTechsData']) return saveOthers(call, body['OtherTechsData']);
    need(body, 'ScheduleType', 'AssociateID', 'JobCardDate', 'Blocks');
    const { schedule, project } = findSchedule(call, body['DuplicateEmployeeID'] ?? user['Id']);
    if (body['ActivityNotes'] !== undefined) schedule['ActivityNotes'] = body['ActivityNotes'];
    const { schedules, payrollLockedUntil, dropsPlans } = tenant.state;
    if (schedule['Date'] <= payrollLockedUntil) {
      tenant.save(schedules, schedule);
      return ok({ isPayRollLocked: true, scheduleID: schedule['Id'], Project: project, Schedule: schedule });
    }
    const blocks: ServerRecord[] = body['Blocks'].map((block: ServerRecord) => toBlock(call, block));
    const isKept = ({ IsJobCard, StartTime }: ServerRecord) =>
      body['DuplicateEmployeeID'] && IsJobCard && !blocks.some(block => block['StartTime'] === StartTime);
    const recorded = [...schedule['Blocks'].filter(isKept), ...blocks];
    const planned = dropsPlans && !body['DuplicateEmployeeID'] ? [] : stillPlanned(schedule['Blocks'], recorded);
    schedule['Blocks'] = [...asRecorded(recorded), ...planned];
    tenant.save(schedules, schedule);
    return ok(schedule['Id']);
  },

  /** Each report contains only what was used since the last one, so the quantities are added up. */
  'POST updateJobCard': call => {
    const { tenant, body, user } = call;
    need(body, 'ProjectID', 'JobCardDepID', 'JobCardDate', 'ScheduleType', 'Materials');
    const { schedule, project } = findSchedule(call, user['Id']);
    for (const { ItemID, StorageID, Used } of body['Materials']) {
      const used: ServerRecord[] = schedule['MaterialsUsed'];
      const known = used.find(one => one['StockItemID'] === ItemID && one['StorageDeviceID'] === StorageID);
      if (known) add(known, 'Quantity', Used);
      else used.push({ StockItemID: ItemID, Quantity: Used, StorageDeviceID: StorageID });
    }
    takeFromStock(tenant, body['Materials']);
    tenant.state.jobCardReports.push(body);
    tenant.save(tenant.state.schedules, schedule);
    saveProject(call, project!);
    return ok({ Project: project, Schedule: schedule, ...(body['isInvoicing'] && toInvoicing(call, project!)) });
  },

  'POST clockOnOff': ({ tenant, user, body }) => {
    if (!body['ClockOnTime'] && !body['ClockOffTime']) need(body, 'ClockOnTime');
    tenant.state.clockTimes.push({ EmployeeID: user['Id'], ...body });
    // A date without a time takes the clock-on or clock-off back.
    const time = (text: string) => (text.length > 10 ? text : '-');
    user['ClockOnOff'] = body['ClockOnTime']
      ? { ClockOnTime: time(body['ClockOnTime']), ClockOffTime: '-' }
      : { ...user['ClockOnOff'], ClockOffTime: time(body['ClockOffTime']) };
    return done;
  },

  'POST mobileStatusLogs': call => {
    const { tenant, body } = call;
    need(body, 'ProjectID', 'DepartmentID', 'JobCardDate', 'MobileStatusID', 'TimeStamp');
    const { mobileStatuses, mobileStatusLogs } = tenant.state;
    const project = findProject(call, body['ProjectID'], !!body['IsQuote']);
    const { costCentre } = findCostCentre(project, body['DepartmentID']);
    const status = mobileStatuses.find(({ StatusID }) => StatusID === body['MobileStatusID']);
    if (!status && !MIDNIGHT_STATUSES.includes(body['MobileStatusID']))
      throw new Refusal(422, 'This mobile status is unknown.');
    const ID = mobileStatusLogs.push(body);
    costCentre['MobileStatusLogs'].push({
      ID,
      StatusID: body['MobileStatusID'],
      JobcardDate: body['JobCardDate'],
      Timestamp: body['TimeStamp'],
      latitude: body['Latitude'],
      longitude: body['Longitude'],
    });
    if (status && project['AutoAdjust'] && status['JobStatusCode'] > project['Status'])
      Object.assign(project, { Status: status['JobStatusCode'], Stage: status['Stage'] });
    saveProject(call, project);
    return done;
  },

  'POST projectLogs': ({ tenant, body }) => {
    need(body, 'message', 'projectID', 'employeeID');
    tenant.state.projectLogs.push(body);
    return done;
  },
};

/** Stores the time of colleagues on a cost centre that day. It replaces what each of them had recorded there. */
function saveOthers(call: Call, records: ServerRecord[]) {
  const { schedules } = call.tenant.state;
  for (const body of records) {
    need(body, 'ScheduleType', 'AssociateID', 'JobCardDate', 'EmployeeID', 'Blocks');
    const { schedule } = findSchedule({ ...call, body }, body['EmployeeID']);
    const blocks: ServerRecord[] = body['Blocks'].map((block: ServerRecord) => toBlock(call, block));
    schedule['Blocks'] = [...asRecorded(blocks), ...stillPlanned(schedule['Blocks'], blocks)];
    call.tenant.save(schedules, schedule);
  }
  return ok({ success: true });
}

/**
 * The planned blocks that a time card leaves, because its time doesn't overlap them. An empty card takes back the
 * recorded time, or deletes the plan if nothing was recorded.
 */
function stillPlanned(known: ServerRecord[], sent: ServerRecord[]): ServerRecord[] {
  const planned = plannedOf(known);
  if (!sent.length) return planned.length < known.length ? planned : [];
  const isTaken = (plan: ServerRecord) =>
    sent.some(block => plan['StartTime'] < endOf(block) && block['StartTime'] < endOf(plan));
  return planned.filter(plan => !isTaken(plan));
}

/** The blocks that are only planned. Recorded time is listed as planned, too, and is left out here. */
function plannedOf(known: ServerRecord[]): ServerRecord[] {
  const recorded = known.filter(({ IsJobCard }) => IsJobCard);
  const isRecorded = ({ StartTime, EndTime }: ServerRecord) =>
    recorded.some(block => block['StartTime'] === StartTime && block['EndTime'] === EndTime);
  return known.filter(block => !isRecorded(block));
}

/** An end at midnight may be written as 00:00 of the same day. */
const endOf = ({ StartTime, EndTime }: ServerRecord): string =>
  EndTime < StartTime ? EndTime.replace(' 00:00', ' 24:00') : EndTime;

/** Recorded time as the server lists it: once as planned and once as recorded. */
const asRecorded = (blocks: ServerRecord[]) =>
  [false, true].flatMap(IsJobCard => blocks.map(block => ({ ...block, IsJobCard })));

/** Queries say true as "1" or as "true". */
const isSet = (value?: string) => value === '1' || value === 'true';

/** The schedules of the user. One without any time or materials doesn't count. */
const mySchedules = ({ tenant, user }: Call) =>
  tenant.state.schedules.filter(
    ({ EmployeeID, Blocks, MaterialsUsed }) => EmployeeID === user['Id'] && (Blocks.length || MaterialsUsed.length),
  );

/** A schedule as the server sends it. The times of some schedules have seconds. */
const asSent = (schedule: ServerRecord): ServerRecord => {
  const withSeconds = (time: string | null) => (!time || schedule['Id'] % 2 ? time : `${time}:00`);
  const Blocks = schedule['Blocks'].map((block: ServerRecord) => ({
    ...block,
    StartTime: withSeconds(block['StartTime']),
    EndTime: withSeconds(block['EndTime']),
  }));
  return { ...schedule, Blocks };
};

/** The schedule of the cost centre or activity, day and employee of a job card. Makes a new one if there is none. */
function findSchedule(call: Call, EmployeeID: number): { schedule: ServerRecord; project?: ServerRecord } {
  const { tenant, body } = call;
  const { ScheduleType, JobCardDate, JobCardDepID } = body;
  const { schedules, activities } = tenant.state;
  const project =
    ScheduleType === SCHEDULE.activity
      ? undefined
      : findProject(call, body['ProjectID'], ScheduleType === SCHEDULE.quote);
  const activity = project ? undefined : activities.find(({ Id }) => Id === JobCardDepID);
  if (project) findCostCentre(project, JobCardDepID);
  else if (!activity) throw new Refusal(422, 'This activity is unknown.', 102);
  const key = {
    ProjectId: project?.['Id'] ?? null,
    AssociatedId: JobCardDepID,
    ScheduleType,
    Date: JobCardDate,
    EmployeeID,
  };
  const known = schedules.find(schedule => Object.entries(key).every(([name, value]) => schedule[name] === value));
  const schedule = known ?? {
    Id: nextId(schedules),
    CompanyId: project?.['CompanyId'] ?? 0,
    ...key,
    ...(activity && { ActivityName: activity['Name'] }),
    MaterialsUsed: [],
    Blocks: [],
  };
  Object.assign(schedule, { WorkOrderNotes: body['WorkNotes'], TechnicianNotes: body['TechnicianNotes'] });
  return { schedule, project };
}

function toBlock({ tenant }: Call, { StartTime, EndTime, LabourType }: ServerRecord): ServerRecord {
  const { scheduleRates, travelRates } = tenant.state;
  const rate = scheduleRates.find(({ Id }) => Id === LabourType) ?? travelRates.find(({ ID }) => ID === LabourType);
  const hours = (Date.parse(EndTime) - Date.parse(StartTime)) / 3600000;
  return {
    StartTime,
    EndTime,
    // An end at midnight may be written as 00:00 of the same day.
    Hours: Math.round((hours < 0 ? hours + 24 : hours) * 100) / 100,
    LabourTypeId: LabourType,
    LabourTypeName: rate?.['Name'] ?? '',
  };
}
