import { formatDate } from '../../base/basics/dates';
import { ProjectSchedule } from './project-schedule';
import { ProjectScheduleBlock } from './project-schedule-block';
import { SalesProject } from './sales-project';

/** A job or quote as the sales agenda lists it. */
export interface AgendaItem {
  tarVEXId: number;
  customerName: string;
  address: string;
  description: string;
  project: SalesProject;
  /** The name of the company, if the technician works for several. */
  companyName?: string;
  /** What the visit is for: the request number, or else the name of its cost centre. */
  scheduledCostCenterName: string;
  /** The times of a visit (HH:mm). Assigned work has none. */
  startTime?: string;
  endTime?: string;
}

export interface Agenda {
  /** Today's visits. */
  scheduled: AgendaItem[];
  /** What the technician has to finish today. */
  assigned: AgendaItem[];
}

/**
 * Lists today's visits and assigned work. Assigned work needs `employeeId`, and the names of companies need
 * `companies`.
 */
export function salesAgendaOf(
  projects: SalesProject[],
  employeeId?: number,
  companies?: { id: number; name: string }[],
): Agenda {
  const isToday = (date: string) => !!date && formatDate(date) === formatDate();
  const itemOf = (project: SalesProject, schedule?: ProjectSchedule, block?: ProjectScheduleBlock): AgendaItem => ({
    tarVEXId: project.tarVEXId,
    customerName: project.customerDetails?.getFullName() ?? '',
    address: project.siteDetails?.addressDetails.getFullAddress() ?? '',
    description: project.description,
    project,
    ...(companies && { companyName: companies.find(({ id }) => id === project.companyId)?.name ?? '' }),
    scheduledCostCenterName: project.requestNo || costCenterNameOf(project, schedule?.costCenterID),
    ...(block && { startTime: formatDate(block.startTime, 'HH:mm'), endTime: formatDate(block.endTime, 'HH:mm') }),
  });

  const listed = projects.filter(({ isDiscountFeeApplied }) => !isDiscountFeeApplied);
  return {
    scheduled: listed.flatMap(project =>
      project.schedules.flatMap(schedule =>
        schedule.scheduleBlocks
          .filter(({ startTime }) => isToday(startTime))
          .map(block => itemOf(project, schedule, block)),
      ),
    ),
    assigned: listed
      .filter(({ technicianTarVEXId, dueDate }) => technicianTarVEXId === employeeId && isToday(dueDate))
      .map(project => itemOf(project)),
  };
}

function costCenterNameOf(project: SalesProject, id?: number | null): string {
  const costCenters = project.getProjectCostCenters();
  const found = costCenters.length === 1 ? costCenters[0] : costCenters.find(({ tarVEXId }) => tarVEXId === id);
  return found?.name ?? '';
}
