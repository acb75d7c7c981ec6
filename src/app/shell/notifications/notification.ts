import { tellingSiteName } from '../../areas/customers/telling-site-name';
import { translatable } from '../../base/basics/translatable';
import { DefaultModule, ModuleCode } from '../../base/server/user';

/** The modules that show jobs, quotes and activities. */
export type ProjectModule = Exclude<ModuleCode, 'ST'>;

/** What the office has changed for the technician today, or a message to him. */
export interface Notification {
  type: string;
  titleText: string;
  /** When this happened, in the server's words. `scheduleTime` comes in its words, too. */
  time: string;
  data: {
    project?: 'Job' | 'Quote' | 'Activity';
    type?: 'project' | 'service';
    projectID?: number;
    projectName?: string;
    customerName?: string;
    /** Only set if the technician works for several companies. */
    companyName?: string;
    siteName?: string;
    siteAddress?: string;
    scheduleTime?: string;
    adminName?: string;
    /** The cost centre. */
    scheduledDepartmentID?: number;
    /** The id of an activity or of its schedule. */
    scheduleID?: number;
    message?: string;
  };
}

export const OFFICE_MESSAGE = 'EmployeeMessage';
export const SYSTEM_MESSAGE = 'misc';

/** What a card says besides the notification's own words. */
interface Kind {
  /** Whether the job, quote or activity is still there, so that a tap can open it. */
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

/** What the card of a notification says about a job, quote or activity. Undefined for a message. */
export function describe({ type, data }: Notification) {
  const kind = KINDS[type];
  if (!kind) return undefined;
  const { project, projectID, projectName, customerName, companyName, siteName, siteAddress, scheduleTime } = data;
  const isActivity = project === 'Activity';
  const lines = isActivity
    ? [projectName]
    : [customerName, projectName, tellingSiteName(siteName, siteAddress, customerName), siteAddress];
  // The card of cancelled work shows no time. It begins with the company's name, or else with the first of its lines.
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
  // Stock has no pages for jobs and quotes.
  defaultStock: [],
};

/** The modules that a tap on a notification opens. If there are several, the technician chooses one. */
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

/** The modules that the menu on the card of a notification offers. */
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
