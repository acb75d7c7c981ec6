import { ProjectTS } from '../projects/project-ts';
import { Schedule } from '../time/schedule';
import { ScheduleBlock, timeOfDay } from '../time/schedule-block';

/** A block of scheduled time, or a job or quote that is due, as the agendas of Timesheet and Service list it. */
export interface AgendaItemTS {
  activityName: string;
  /** The cost centre, or the activity. */
  associatedId?: number | null;
  scheduleType?: Schedule['scheduleType'];
  /** None of an activity. */
  tarVEXId: number | null;
  customerName: string;
  address: string;
  siteName: string;
  siteMobile?: string;
  sitePhone?: string;
  dueDate?: string | null;
  dateCreated?: string | null;
  /** A job that stands for the activity where it is one. */
  project: ProjectTS;
  isRecordingOn: boolean;
  statusColor?: string;
  /** Known in Service alone. */
  mobileStatusColor?: string;
  mobileStatusScheduleEffect?: number | '';
  mobileStatusIsBreak?: number | '';
  projectResponseTime?: number | null;
  scheduledCostCenterName?: string;
  /** Only for those who work for several companies. */
  companyName?: string;
  /** The times of day. */
  startTime?: string;
  endTime?: string;
  startDateTime?: string | null;
  endDateTime?: string | null;
  scheduleBlockId?: string;
  schedule?: Schedule | null;
}

export interface AgendaTS {
  scheduled: AgendaItemTS[];
  /** Due, but not scheduled. */
  assigned: AgendaItemTS[];
}

/** What the schedule and its block say. */
export const scheduleDetailsOf = (schedule?: Schedule | null, block?: ScheduleBlock | null) => ({
  activityName: schedule?.activityName ?? '',
  associatedId: schedule?.associatedId,
  scheduleType: schedule?.scheduleType,
  ...(block && {
    startTime: timeOfDay(block.startTime),
    endTime: timeOfDay(block.endTime),
    startDateTime: block.startTime,
    endDateTime: block.endTime,
    scheduleBlockId: block.id,
    schedule,
  }),
});

/** What the job or quote says. From mobile API 14.0 on its cost centres may have sites of their own. */
export function projectDetailsOf(project: ProjectTS, schedule?: Schedule | null, hasCostCenterSites = false) {
  const { tarVEXId, customerName, siteMobile, sitePhone, dueDate, dateCreated } = project;
  const costCenter = schedule && project.getCostCenterById(schedule.associatedId);
  const site = hasCostCenterSites && (costCenter?.siteName || costCenter?.siteAddress) ? costCenter : project;
  const costCenterName = schedule ? costCenter?.name : project.getCostCenterName(null, true);
  return {
    tarVEXId,
    customerName,
    address: site.siteAddress,
    siteName: site.siteName,
    siteMobile,
    sitePhone,
    dueDate,
    dateCreated,
    project,
    scheduledCostCenterName: project.jobName || costCenterName || '',
    ...(schedule && { projectResponseTime: project.projectResponseTime }),
  };
}
