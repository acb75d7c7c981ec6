import { costCentreRecord, projectRecord } from '../new-project.ts';
import { inDays, SCHEDULE, type ServerRecord } from '../records.ts';
import { COST_CENTRES, SAM } from './company.ts';
import { NORMAL_TIME } from './setup.ts';
import { JOBS, QUOTES, type Work } from './work.ts';

export { SCHEDULE };

/** The jobs and quotes as the app receives them, their schedules, and today's notifications from the office. */
export function sampleJobs({ customers, sites }: { customers: ServerRecord[]; sites: ServerRecord[] }) {
  const project = (work: Work, IsQuote: boolean): ServerRecord => {
    const customer = customers[work.customer];
    const site = sites[work.customer];
    const past = work.day < 0;
    const departments = work.costCentres.map((name, at) => [
      costCentreId(work, at),
      costCentreRecord(site, {
        DepartmentID: COST_CENTRES[name].Id,
        DepartmentName: COST_CENTRES[name].Name,
        DepartmentNotes: work.notes,
      }),
    ]);
    return projectRecord(customer, site, {
      Id: work.id,
      CompanyId: customer['CompanyId'],
      IsQuote,
      RequestNo: work.title,
      Notes: work.notes,
      Stage: past ? 4 : 2,
      Status: past ? 4 : 1,
      DateIssued: inDays(work.day - 7),
      DueDate: inDays(work.day),
      Technician: techniciansOf(work)[0],
      OrderNo: customer['IsPONumberRequired'] ? `PO-${work.id}` : '',
      Sections: {
        [work.id * 10]: {
          SectionName: 'Main',
          IsSectionVariational: false,
          Departments: Object.fromEntries(departments),
        },
      },
      ProjectTechnicians: work.from ? [{ date: inDays(work.day), technicians: techniciansOf(work) }] : [],
    });
  };

  const jobs = JOBS.map(work => project(work, false));
  return {
    jobs,
    quotes: QUOTES.map(work => project(work, true)),
    schedules: [
      ...JOBS.flatMap(work => schedule(work, customers[work.customer], SCHEDULE.job)),
      ...QUOTES.flatMap(work => schedule(work, customers[work.customer], SCHEDULE.quote)),
      {
        Id: 5901,
        CompanyId: 0,
        EmployeeID: SAM,
        Date: inDays(0),
        ProjectId: null,
        AssociatedId: 51,
        ActivityName: 'Toolbox talk',
        ScheduleType: SCHEDULE.activity,
        MaterialsUsed: [],
        Blocks: [block(0, 7, 7.5)],
      },
    ] as ServerRecord[],
    /** The payroll is closed up to this date: time of that day or earlier can't change any more. */
    payrollLockedUntil: '',
    /** Whether a time card deletes all planned time that it leaves out. Some servers may do that. */
    dropsPlans: false,
    /** The reports of the technicians as they were sent, besides the changes that they make to jobs and schedules. */
    clockTimes: [] as ServerRecord[],
    jobCardReports: [] as ServerRecord[],
    mobileStatusLogs: [] as ServerRecord[],
    projectLogs: [] as ServerRecord[],
    notifications: [
      notification('ProjectScheduled', 'New job scheduled', jobs[3], {
        scheduleTime: '07:30 am - 09:30 am',
        scheduledDepartmentID: costCentreId(JOBS[3], 0),
      }),
      notification('ProjectAssigned', 'New job assigned', jobs[6]),
      {
        type: 'EmployeeMessage',
        titleText: 'Message from the office',
        time: '07:10 am',
        data: { adminName: 'Grace Walker', message: 'The hot water tank for Ellen Walsh is on your van.' },
      },
    ] as ServerRecord[],
  };
}

const costCentreId = ({ id }: Work, at: number) => id * 10 + at + 1;

const techniciansOf = ({ technicians = [SAM] }: Work) => technicians;

/** The schedules of a job or quote, one for each technician. Past work also has recorded time. */
function schedule(work: Work, { CompanyId }: ServerRecord, ScheduleType: number): ServerRecord[] {
  const { id, day, from, to, notes } = work;
  if (!from || !to) return [];
  return techniciansOf(work).map((EmployeeID, at) => ({
    Id: id + 5000 + at * 10000,
    CompanyId,
    EmployeeID,
    Date: inDays(day),
    ProjectId: id,
    AssociatedId: id * 10 + 1,
    ScheduleType,
    WorkOrderNotes: notes,
    TechnicianNotes: '',
    ActivityNotes: '',
    MaterialsUsed: [],
    Blocks: [false, ...(day < 0 ? [true] : [])].map(isRecorded => block(day, from, to, isRecorded)),
  }));
}

function block(day: number, from: number, to: number, IsJobCard = false): ServerRecord {
  const time = (hours: number) =>
    `${inDays(day)} ${String(Math.floor(hours)).padStart(2, '0')}:${hours % 1 ? '30' : '00'}`;
  return {
    StartTime: time(from),
    EndTime: time(to),
    Hours: to - from,
    LabourTypeId: NORMAL_TIME,
    LabourTypeName: 'Normal time',
    IsJobCard,
  };
}

function notification(type: string, titleText: string, job: ServerRecord, more = {}): ServerRecord {
  return {
    type,
    titleText,
    time: '06:55 am',
    data: {
      project: 'Job',
      type: 'service',
      projectID: job['Id'],
      projectName: job['RequestNo'],
      customerName: job['CustomerName'],
      siteName: job['SiteName'],
      siteAddress: job['SiteAddress'],
      adminName: 'Grace Walker',
      ...more,
    },
  };
}
