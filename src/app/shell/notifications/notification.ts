import { tellingSiteName } from '../../areas/customers/telling-site-name';
import { translatable } from '../../base/basics/translatable';
import { DefaultModule, ModuleCode } from '../../base/server/user';

/** The modules that show jobs, quotes and activities. */
export type ProjectModule = Exclude<ModuleCode, 'ST'>;

/** What the office has changed for the technician today, or a message to him. */
export interface Notification {
  type: string;
  titleText: string;
  /** Times are as the server words them. */
  time: string;
  data: {
    project?: 'Job' | 'Quote' | 'Activity';
    type?: 'project' | 'service';
    projectID?: number;
    projectName?: string;
    customerName?: string;
    /** Only for those who work for several. */
    companyName?: string;
    siteName?: string;
    siteAddress?: string;
    scheduleTime?: string;
    adminName?: string;
    /** The cost centre. */
    scheduledDepartmentID?: number;
    /** Of an activity. */
    scheduleID?: number;
    message?: string;
  };
}

export const OFFICE_MESSAGE = 'EmployeeMessage';
export const SYSTEM_MESSAGE = 'misc';

/** What a card says besides the notification's own words. */
interface Kind {
  /** What it tells of is still there. */
  opens: boolean;
  by: string;
  label?: string;
  isDueToday?: boolean;
}

const KINDS: Record<string, Kind | undefined> = translatable({
  ProjectAssigned: { opens: true, by: 'Assigned by', isDueToday: true },
  ProjectUnassigned: { opens: false, by: 'Assigned by' },
  ProjectScheduled: { opens: true, by: 'Scheduled by' },
  ProjectScheduleUpdated: { opens: true, by: 'Scheduled by', label: 'New scheduled time' },
  ProjectScheduleDeleted: { opens: false, by: 'Scheduled by' },
  ActivityScheduled: { opens: true, by: 'Scheduled by' },
  ActivityScheduleUpdated: { opens: true, by: 'Scheduled by', label: 'New time' },
  ActivityScheduleRemoved: { opens: false, by: 'Scheduled by' },
});

/** A job, quote or activity as its card lists it. Nothing of a message. */
export function describe({ type, data }: Notification) {
  const kind = KINDS[type];
  if (!kind) return undefined;
  const { project, projectID, projectName, customerName, companyName, siteName, siteAddress, scheduleTime } = data;
  const isActivity = project === 'Activity';
  const lines = isActivity
    ? [projectName]
    : [customerName, projectName, tellingSiteName(siteName, siteAddress, customerName), siteAddress];
  // There is no time to begin with.
  const heading = kind.opens ? scheduleTime : companyName ? undefined : lines.shift();
  return {
    ...kind,
    heading,
    companyName,
    reference: isActivity ? '' : `#${projectID}`,
    lines: lines.filter(Boolean),
  };
}

const MODULE_CODES: Record<DefaultModule, ProjectModule[]> = {
  defaultSales: ['SA'],
  defaultTimesheet: ['TS'],
  defaultService: ['SE'],
  // Jobs are not seen there.
  defaultStock: [],
};

/** Where a tap leads: into the module, or to a choice of several. */
export function getModulesOfTap(notification: Notification, defaultModule: DefaultModule | ''): ProjectModule[] {
  const { type, data } = notification;
  if (!KINDS[type]?.opens || !defaultModule) return [];
  const own = MODULE_CODES[defaultModule];
  const isSales = defaultModule === 'defaultSales';
  switch (data.project) {
    case 'Job':
      return isSales && data.type === 'project' ? ['TS', 'SE'] : own;
    case 'Quote':
      if (data.type === 'service') return own;
      if (data.type !== 'project') return [];
      return defaultModule === 'defaultService' ? ['SE'] : ['TS'];
    case 'Activity':
      if (isSales) return ['TS', 'SE'];
      return defaultModule === 'defaultTimesheet' ? ['TS'] : ['SE'];
    default:
      return [];
  }
}

/** All that can be chosen. */
export function getModules({ data }: Notification): ProjectModule[] {
  const isProject = data.type === 'project';
  switch (data.project) {
    case 'Job':
      return isProject ? ['TS', 'SE'] : ['SA', 'TS', 'SE'];
    case 'Quote':
      if (data.type === 'service') return ['SA', 'TS'];
      return isProject ? ['TS'] : [];
    case 'Activity':
      return ['TS', 'SE'];
    default:
      return [];
  }
}
