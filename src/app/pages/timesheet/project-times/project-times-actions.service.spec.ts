import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { AlertController } from '@ionic/angular/alert-controller';
import { withServer } from '../../../../testing/server';
import { Job } from '../../../areas/projects/job';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { Schedule } from '../../../areas/time/schedule';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { TimeRightsService } from '../../../areas/time/time-rights.service';
import { TimesForOthersOpenerService } from '../../../areas/time/times-for-others-opener.service';
import { AlertService } from '../../../base/basics/alert.service';
import { ToastService } from '../../../base/basics/toast.service';
import { MobileSecurityGroup } from '../../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { TechnicianSelectionService } from '../../../components/technician-selection/technician-selection.service';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { ProjectTimesActions } from './project-times-actions.service';

const DAY = '2026-03-05';
const ELECTRICAL = 71;
const PLUMBING = 72;

interface Button {
  text: string;
  htmlAttributes?: { disabled: boolean };
}

let times: ProjectTimes;
let actions: ProjectTimesActions;
let schedule: Schedule;
let block: ScheduleBlock;
let buttons: Button[];

beforeEach(() => {
  const controller = {
    create: async (options: { buttons: Button[] }) => {
      buttons = options.buttons;
      return { present: async () => {} };
    },
  };
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: ActionSheetController, useValue: controller },
      { provide: AlertController, useValue: controller },
      TimeSelectionUtils,
      ProjectTimes,
      ProjectTimesActions,
    ],
  });
  times = TestBed.inject(ProjectTimes);
  actions = TestBed.inject(ProjectTimesActions);
  schedule = fromServer(Schedule, {
    Date: DAY,
    AssociatedId: ELECTRICAL,
    ScheduleType: 3,
    Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, Hours: 2, LabourTypeId: 5 }],
  });
  [block] = schedule.scheduleBlocks;
  setProject([ELECTRICAL, PLUMBING]);
  Object.assign(times, { currentDate: DAY, projectSchedules: [schedule], schedules: [schedule] });
});

function setProject(costCentres: number[]): void {
  const departments = Object.fromEntries(costCentres.map(id => [id, {}]));
  times.projectInfo = fromServer(Job, { Id: 57, Sections: { 1: { Departments: departments } } });
}

it.each([
  ['a block of several steps', 2, [ELECTRICAL, PLUMBING], true, ['Split time', 'Duplicate time for technician/plant']],
  ['one step', 0.25, [ELECTRICAL, PLUMBING], true, ['(Split time)', 'Duplicate time for technician/plant']],
  ['a single cost centre', 2, [ELECTRICAL], true, ['(Split time)', 'Duplicate time for technician/plant']],
  ['no right to record for others', 2, [ELECTRICAL, PLUMBING], false, ['Split time']],
])('the menu of a block: %s', async (_, hours, costCentres, duplicate, expected) => {
  setProject(costCentres);
  times.rights = { ...times.rights, duplicate };
  await actions.presentTimeblockMenu(Object.assign(block, { hours }));
  expect(buttons.map(({ text, htmlAttributes }) => (htmlAttributes!.disabled ? `(${text})` : text))).toEqual(expected);
});

it.each([
  ['everything', {}, ['this Job', 'another job', 'another quote', 'another activity']],
  ['no search for jobs', { allowJobSearch: 0 }, ['this Job', 'another quote', 'another activity']],
  ['no activities', { createActivity: 0 }, ['this Job', 'another job', 'another quote']],
])('what comes after submitting, with the right to %s', async (_, rights, expected) => {
  const group = new MobileSecurityGroup();
  Object.assign(group.general, rights);
  vi.spyOn(TestBed.inject(MobileSecurityGroupService), 'getUserSecurityGroup').mockResolvedValue(group);
  await actions.actionSheetNext(true, () => {});
  const texts = buttons.map(({ text }) => text);
  expect(texts).toEqual([...expected.map(text => `Add time for ${text}`), 'Go to schedule']);
});

it.each([
  ['somebody is chosen', [{ id: 22, name: 'Priya' }], [22], true],
  ['nobody is left', [], [], true],
  ['nothing changes', [{ id: 21, name: 'Jack' }], [21], false],
  ['the choice is abandoned', undefined, [21], false],
])('time recorded for others, when %s', async (_, chosen, expected, isDraft) => {
  block.employeeIds = [21];
  vi.spyOn(TestBed.inject(TechnicianSelectionService), 'select').mockResolvedValue(chosen);
  await actions.selectDuplicateEmployees(block);
  expect([block.employeeIds, schedule.draft, times.hasEdits]).toEqual([expected, isDraft, isDraft]);
});

it('leads to the times for others if the technician ticks somebody for whom the time was submitted already', async () => {
  Object.assign(block, { employeeIds: [21], submittedFor: [22], submittedOn: PLUMBING });
  const rights = { ...times.rights, recordForOthers: true };
  vi.spyOn(TestBed.inject(TimeRightsService), 'getRights').mockResolvedValue(rights);
  const chosen = [21, 22].map(id => ({ id, name: `Worker ${id}` }));
  vi.spyOn(TestBed.inject(TechnicianSelectionService), 'select').mockResolvedValue(chosen);
  const ask = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(true);
  const open = vi.spyOn(TestBed.inject(TimesForOthersOpenerService), 'open').mockResolvedValue(true);
  await actions.selectDuplicateEmployees(block);
  expect([block.employeeIds, times.hasEdits]).toEqual([[21], false]);
  expect(ask.mock.lastCall![0].message).toContain('Worker 22.');
  expect(open).toHaveBeenCalledWith(
    times.projectInfo,
    expect.objectContaining({ date: DAY, associatedId: PLUMBING, scheduleType: 3 }),
  );
});

it.each([
  ['is told', '09:44', 1],
  ['has nothing to be told once it is over', '09:50', 0],
])('who taps "Done" on a visit that is still planned %s', async (_, now, told) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T${now}`) });
  const toast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
  times.newTimeBlock(block);
  const { openBlock } = times;
  await Promise.all([actions.finish(openBlock!), actions.finish(openBlock!)]);
  expect([toast.mock.calls.length, times.hasEdits]).toEqual([told, !told]);
  vi.useRealTimers();
});

it.each([
  ['is saved if it is meant', true, [`${DAY} 23:30`]],
  ['stays open if it isn’t', false, []],
])('time that ends at 11:30 pm instead of am %s', async (_, isMeant, saved) => {
  const ask = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(isMeant);
  times.newTimeBlock(block);
  const openBlock = times.openBlock!;
  times.saveTimeChange({ startTime: `${DAY} 07:00`, endTime: `${DAY} 23:30`, projectTimeHasEdits: true }, openBlock);
  expect(await actions.finish(openBlock)).toBe(isMeant);
  expect(ask).toHaveBeenCalledOnce();
  expect(times.openBlock).toBe(isMeant ? null : openBlock);
  expect(schedule.jobcardBlocks.map(({ endTime }) => endTime)).toEqual(saved);
});

it('recorded time that is corrected to 11:30 pm instead of am is named once, and can be corrected again', async () => {
  const tell = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
  schedule.jobcardBlocks = [block];
  for (const endTime of ['23:30', '23:30', '11:30']) await actions.correct({ startTime: '08:00', endTime }, block);
  expect(tell).toHaveBeenCalledExactlyOnceWith({ title: expect.stringContaining('Did you forget to stop it?') });
  expect(block.endTime).toBe(`${DAY} 11:30`);
});

it('notes go to the schedule of the day, and wait with the block if there is none yet', async () => {
  schedule.jobcardBlocks = [block];
  vi.spyOn(TestBed.inject(WorkNotesService), 'open').mockResolvedValue({ notes: 'Leak', notesHasChanged: true });
  const entries = [{ costCenterId: ELECTRICAL }, { costCenterId: PLUMBING, workNotes: '' }];
  await actions.openWorkNotesModalFromOpenBlock(entries[1]);
  expect([entries[1].workNotes, times.hasEdits]).toEqual(['Leak', false]);
  await actions.openWorkNotesModalFromOpenBlock(entries[0]);
  expect([schedule.workOrderNotes, schedule.draft, times.hasEdits]).toEqual(['Leak', true, true]);
});

it('a note keeps what the office has written while it was typed', async () => {
  schedule.workOrderNotes = 'Ring twice';
  vi.spyOn(TestBed.inject(WorkNotesService), 'open').mockImplementation(async () => {
    schedule.workOrderNotes = 'Ring twice\nGate 12';
    return { notes: 'Ring twice\nLeak', notesHasChanged: true };
  });
  await actions.openWorkNotesModal(schedule);
  expect(schedule.workOrderNotes).toBe('Ring twice\nLeak\nGate 12');
});
