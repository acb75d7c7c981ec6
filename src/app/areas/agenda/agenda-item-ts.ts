import { ProjectTS } from '../projects/project-ts';
import { Schedule } from '../time/schedule';
import { ScheduleBlock, timeOfDay } from '../time/schedule-block';

/** A block of scheduled time, or a job or quote that is due, as the agendas of Timesheet and Service list it. */
export interface AgendaItemTS {
  activityName: string;
  /** The id of the cost centre or of the activity. */
  associatedId?: number | null;
  scheduleType?: Schedule['scheduleType'];
  /** The server's id of the job or quote. An activity has none. */
  tarVEXId: number | null;
  customerName: string;
  address: string;
  siteName: string;
  siteMobile?: string;
  sitePhone?: string;
  dueDate?: string | null;
  dateCreated?: string | null;
  /** The job or quote. For an activity, a job that stands for it. */
  project: ProjectTS;
  isRecordingOn: boolean;
  statusColor?: string;
  /** The colour of the mobile status, which only Service shows. */
  mobileStatusColor?: string;
  mobileStatusScheduleEffect?: number | '';
  mobileStatusIsBreak?: number | '';
  projectResponseTime?: number | null;
  scheduledCostCenterName?: string;
  /** The company, for technicians who work for several. */
  companyName?: string;
  /** When the block begins and ends, as times of day. */
  startTime?: string;
  endTime?: string;
  startDateTime?: string | null;
  endDateTime?: string | null;
  scheduleBlockId?: string;
  schedule?: Schedule | null;
}

export interface AgendaTS {
  scheduled: AgendaItemTS[];
  /** Work that is due, but not scheduled. */
  assigned: AgendaItemTS[];
}

/** The fields of an item that come from its schedule and block. */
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

/**
 * The fields of an item that come from its job or quote. From mobile API 14.0 on, the cost centres may have sites of
 * their own.
 */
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
