import { sortedBy } from '../../base/store/sorted-by';
import { SCHEDULE_EFFECT_COMPLETE } from '../company/mobile-status';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE } from '../time/schedule';
import { RunningBlock } from '../time/schedule-block-ts.service';
import { AgendaItemTS } from './agenda-item-ts';

/**
 * Shows only one cost centre of the work that others have planned: the one that the technician records, has begun or
 * comes to next. All activities and his own open projects show as well.
 */
export function singleProjectViewOf(
  items: AgendaItemTS[],
  employeeId?: number,
  running?: RunningBlock | null,
): AgendaItemTS[] {
  const activities = items.filter(({ scheduleType }) => scheduleType === SCHEDULE_ACTIVITY);
  const projects = items.filter(item => !activities.includes(item));
  const own = projects.filter(({ project }) => project.createdEmployeeId === employeeId);
  const current = currentOf(
    projects.filter(item => !own.includes(item)),
    running,
  );
  const shown = [
    ...projects.filter(item => current && isSameWork(item, current)),
    ...own.filter(item => {
      const { length } = item.project.getCostCenters();
      return length > 1 || (length === 1 && !isFinished(item));
    }),
    ...activities,
  ];
  return sortedBy(shown, ['startTime', 'scheduleType']);
}

function currentOf(items: AgendaItemTS[], running?: RunningBlock | null): AgendaItemTS | undefined {
  const { schedule, projectInfo } = running ?? {};
  const recorded = items.find(
    ({ associatedId, tarVEXId, project }) =>
      schedule?.['associatedId'] === associatedId &&
      projectInfo?.['tarVEXId'] === tarVEXId &&
      !!projectInfo?.['isQuote'] === project.isQuote,
  );
  const begun = items.find(
    item =>
      !item.mobileStatusIsBreak &&
      item.mobileStatusScheduleEffect !== SCHEDULE_EFFECT_COMPLETE &&
      item.schedule?.jobcardBlocks.length,
  );
  const next = sortedBy(
    items.filter(item => !isFinished(item)),
    [
      'startTime',
      ({ scheduleType }) => scheduleType !== SCHEDULE_JOB_TYPE,
      'projectResponseTime',
      ({ dueDate }) => dueDate || null,
      ({ dateCreated }) => dateCreated || null,
    ],
  );
  return recorded ?? begun ?? next[0];
}

const isFinished = ({ mobileStatusScheduleEffect, mobileStatusIsBreak }: AgendaItemTS) =>
  mobileStatusScheduleEffect === SCHEDULE_EFFECT_COMPLETE && !mobileStatusIsBreak;

/**
 * Whether two items are for the same cost centre or activity. The type counts, too, because a job and a quote may have
 * the same id.
 */
const isSameWork = (a: AgendaItemTS, b: AgendaItemTS) =>
  a.associatedId === b.associatedId && a.tarVEXId === b.tarVEXId && a.scheduleType === b.scheduleType;
