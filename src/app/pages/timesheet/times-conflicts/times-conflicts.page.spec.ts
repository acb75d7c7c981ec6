import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { placed } from '../../../areas/agenda/day-times';
import { DayTime, DayTimesService } from '../../../areas/agenda/day-times.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { TimesConflictsPage } from './times-conflicts.page';

/** `blocks` lists names with their hours, such as "A 8-10, B 9-11". */
const day = (blocks: string) =>
  placed(
    blocks.split(', ').map(text => {
      const [scheduleBlockId, start, end] = text.split(/[ -]/);
      return { scheduleBlockId, start: +start * 60, end: +end * 60 } as DayTime;
    }),
  );

it.each([
  ['moved out of the way', 'A 8-10, B 10-11, C 12-14, D 13-15', ''],
  ['moved a little', 'A 8-10, B 9-11, C 12-14, D 13-15', 'AB'],
  ['moved into another conflict', 'A 8-10, C 12-14, B 13-14, D 13-15', 'CBD'],
  ['split, one part still in the way', 'A 8-10, E 9-10, F 10-11, C 12-14, D 13-15', 'AE'],
])('tests the day again after an edit: %s', async (_, edited, left) => {
  const before = day('A 8-10, B 9-11, C 12-14, D 13-15');
  const getTimes = vi.fn().mockResolvedValueOnce(before).mockResolvedValue(day(edited));
  const pop = vi.fn();
  const presentToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: DayTimesService, useValue: { getTimes } },
      { provide: NavController, useValue: { pop } },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  TestBed.inject(NavParamsService).navParams = { currentDate: '2026-03-05', conflicts: before.slice(0, 2) };
  const page = TestBed.createComponent(TimesConflictsPage).componentInstance;
  await page.ngOnInit();
  await page.ionViewDidEnter();
  expect(pop).not.toHaveBeenCalled();

  TestBed.inject(EventService).publish('UPDATED_SCHEDULES');
  await page.ionViewDidEnter();
  expect(page.finalConflicts.map(({ scheduleBlockId }) => scheduleBlockId).join('')).toBe(left);
  expect(pop).toHaveBeenCalledTimes(left ? 0 : 1);
  expect(presentToast.mock.calls.map(([text]) => text)).toEqual(left ? [] : ['Conflict has been solved']);
});
