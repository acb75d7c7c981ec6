import { ServerRecord } from '../../base/store/server-record';
import { Job } from '../projects/job';
import { AgendaItemTS } from './agenda-item-ts';
import { singleProjectViewOf } from './single-project-view';

const ME = 7;
const FINISHED = { mobileStatusScheduleEffect: 3, mobileStatusIsBreak: 0 };
const BEGUN = { schedule: { jobcardBlocks: [{}] } };

/** An item of the agenda: by default a job with one cost centre, which somebody else has planned for eight o'clock. */
const item = (activityName: string, changes: ServerRecord = {}, createdEmployeeId = 1, costCenters = 1) => {
  const isQuote = changes['scheduleType'] === 2;
  const sections = [{ costCenters: Array(costCenters).fill({}) }];
  const tarVEXId = activityName.charCodeAt(0);
  const project = Object.assign(new Job(), { createdEmployeeId, isQuote, sections });
  const defaults = { scheduleType: 3, startTime: '08:00', associatedId: tarVEXId, tarVEXId };
  return { activityName, project, ...defaults, ...changes } as unknown as AgendaItemTS;
};
const activity = (name: string) => item(name, { scheduleType: 4, startTime: '07:00', tarVEXId: null });
const running = (tarVEXId: number, isQuote = false) => ({
  projectInfo: { tarVEXId, isQuote },
  schedule: { associatedId: tarVEXId },
});
const B = 66;

it.each([
  ['the job before the quote', [item('A', { scheduleType: 2 }), item('B')], 'B'],
  ['the earliest', [item('A', { startTime: '09:00' }), item('B')], 'B'],
  ['the quickest response', [item('A'), item('B', { projectResponseTime: 4 })], 'B'],
  ['what is due first', [item('A', { dueDate: '2026-03-07' }), item('B', { dueDate: '2026-03-06' })], 'B'],
  ['what is issued first', [item('A', { dateCreated: '2026-03-02' }), item('B', { dateCreated: '2026-03-01' })], 'B'],
  ['the first of equals', [item('A'), item('B')], 'A'],
  ['what is not finished', [item('A', FINISHED), item('B')], 'B'],
  ['what is paused as not finished', [item('A', { ...FINISHED, mobileStatusIsBreak: 1 }), item('B')], 'A'],
  ['what is begun', [item('A'), item('B', { ...BEGUN, startTime: '10:00' })], 'B'],
  ['all blocks of it', [item('A'), item('B'), item('A', { startTime: '13:00' })], 'AA'],
  ['activities and own work with it', [activity('X'), item('A'), item('B'), item('O', {}, ME)], 'XAO'],
  ['own work until it is finished', [item('O', FINISHED, ME), item('P', FINISHED, ME, 2), item('Q', {}, ME, 0)], 'P'],
])('shows %s', (_, items, expected) =>
  expect(
    singleProjectViewOf(items, ME)
      .map(({ activityName }) => activityName)
      .join(''),
  ).toBe(expected),
);

it('shows what is being recorded, whatever else has begun, and no quote of the same id', () => {
  const quote = item('B', { scheduleType: 2 });
  const items = [item('A', BEGUN), quote, item('B', FINISHED)];
  expect(singleProjectViewOf(items, ME, running(B))).toEqual([items[2]]);
  expect(singleProjectViewOf(items, ME, running(B, true))).toEqual([quote]);
});
