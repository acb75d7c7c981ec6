import { ComponentFixture, TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { Job } from '../../areas/projects/job';
import { Schedule } from '../../areas/time/schedule';
import { MobileSecurityGroup } from '../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { RecordedTimesComponent } from './recorded-times.component';

const block = (start: string, end: string, Hours: number, IsJobCard = false) => ({
  StartTime: `2030-03-04 ${start}`,
  EndTime: `2030-03-04 ${end}`,
  Hours,
  LabourTypeName: 'Normal',
  IsJobCard,
});
const MORNING = block('08:00', '09:15', 1.25);
const schedule = fromServer(Schedule, {
  ScheduleType: 3,
  Blocks: [MORNING, block('13:00', '14:00', 1), { ...MORNING, IsJobCard: true }],
});
const scheduled = fromServer(Schedule, { ScheduleType: 3, Blocks: [MORNING] });
let fixture: ComponentFixture<RecordedTimesComponent>;
const OTHERS = 'Other Technician & Plant Times';

async function show(inputs: Partial<RecordedTimesComponent>, rights = [true, 1]): Promise<string[]> {
  const [isAllowed, allowAddingTimesForOtherTechnicians] = rights;
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  const config = TestBed.inject(TimesheetConfigService);
  vi.spyOn(config, 'isAllowAddingTimeForOtherTechnicians').mockResolvedValue(isAllowed as boolean);
  const group = fromServer(MobileSecurityGroup, { general: { allowAddingTimesForOtherTechnicians } });
  vi.spyOn(TestBed.inject(MobileSecurityGroupService), 'getUserSecurityGroup').mockResolvedValue(group);
  await TestBed.inject(UserService).update({ isTime24: true });
  fixture = TestBed.createComponent(RecordedTimesComponent);
  for (const [name, value] of Object.entries({ schedule, projectInfo: new Job(), ...inputs }))
    fixture.componentRef.setInput(name, value);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return textsOf(fixture.nativeElement);
}

it.each<[string, Partial<RecordedTimesComponent>, string[]]>([
  [
    'on a card what was recorded, and what is only planned',
    {},
    ['Your times recorded', '08:00 - 09:15', 'Normal', 'Scheduled time', '13:00 - 14:00', 'Normal'],
  ],
  ['nothing planned as recorded', { schedule: scheduled }, ['Scheduled time', '08:00 - 09:15', 'Normal']],
  ['that a card has no time yet', { schedule: new Schedule() }, ['Your times recorded']],
  [
    'recorded time alone in a review',
    { isDisplayDuration: true, submitRunningBlock: true },
    ['08:00 - 09:15', 'Normal', '1 hr 15 mins'],
  ],
  [
    'time that nobody has recorded yet as scheduled',
    { isDisplayDuration: true, schedule: scheduled },
    ['Scheduled time', '08:00 - 09:15', 'Normal', '1 hr 15 mins'],
  ],
  ['nothing if a review has none', { hideWhenEmpty: true, schedule: new Schedule() }, []],
])('shows %s', async (_, inputs, expected) => expect(await show(inputs)).toEqual(expected));

it('follows the page that changes the schedule in place', async () => {
  const edited = fromServer(Schedule, { ScheduleType: 3, Blocks: [MORNING] });
  await show({ schedule: edited });
  edited.scheduleBlocks[0].setEndTime('2030-03-04 11:00');
  fixture.detectChanges();
  expect(textsOf(fixture.nativeElement)).toContain('08:00 - 11:00');
});

it.each([
  [[true, 1], true],
  [[true, 0], false],
  [[false, 1], false],
])('leads to the times of others only where company and rights allow it: %s', async (rights, isShown) => {
  expect((await show({ showTimesForOthers: true }, rights as never)).includes(OTHERS)).toBe(isShown);
});
