/*
 * Tests the choice of cost centres through the rendered page, with a local store and a fixed time
 * step. `open` builds a project and a block, waits for the check boxes and gives back helpers that
 * tick them and read their state. Toast texts and the value handed to `dismiss` are caught in
 * variables that the tests share, so nothing is really shown or closed.
 */
import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { withSqlite } from '../../../testing/local-store';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { Job } from '../../areas/projects/job';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { ToastService } from '../../base/basics/toast.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { CostCentreSelectionPage } from './cost-centre-selection.page';

const ASSIGNED = 101;
const toasts: string[] = [];
let result: unknown;

beforeEach(() => {
  // Emptied in place, because the spy below keeps pushing to this same array.
  toasts.length = 0;
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockImplementation(async text => void toasts.push(text));
  // Keeps what the page hands back in `result`, while the double negation gives `dismiss` the
  // boolean it has to resolve to.
  vi.spyOn(TestBed.inject(ModalController), 'dismiss').mockImplementation(async data => !!(result = data));
});

/** A job with the cost centres 1 to 5 and one of somebody else. */
async function open(hours: number | null, chosen: number[], step = 15) {
  // Has to come before the page is created, which filters the cost centres while it starts.
  await TestBed.inject(UserService).update({ assignedCostCenters: [ASSIGNED] });
  vi.spyOn(TestBed.inject(TimesheetConfigService), 'getTimeSteps').mockResolvedValue({ step, threshold: 0 });
  const departments = [1, 2, 3, 4, 5, 6].map(id => [
    id,
    { DepartmentID: id < 6 ? ASSIGNED : 102, DepartmentName: 'Gas' },
  ]);
  const project = fromServer(Job, { Sections: { 9: { Departments: Object.fromEntries(departments) } } });
  const block = Object.assign(new ScheduleBlock(), {
    hours,
    costCenters: chosen.map(costCenterId => ({ costCenterId })),
  });
  const fixture = TestBed.createComponent(CostCentreSelectionPage);
  fixture.componentRef.setInput('project', project);
  fixture.componentRef.setInput('block', block);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const boxes = () => [...page.querySelectorAll('ion-checkbox')];
  // The page fills its list only after an asynchronous filter. Five boxes, not six, show that
  // number 6, of department 102, was left out.
  await vi.waitFor(() => expect(boxes()).toHaveLength(5));
  // The boxes can appear while the page still waits for the time steps, so the limit may not have
  // been checked until now.
  await fixture.whenStable();
  return {
    project,
    tick: (id: number, checked = true) => {
      boxes()[id - 1].dispatchEvent(new CustomEvent('ionChange', { detail: { checked } }));
      fixture.detectChanges();
    },
    // The boxes stand in the order of the ids 1 to 5, so the index plus one is the id.
    disabled: () => boxes().flatMap(({ disabled }, index) => (disabled ? index + 1 : [])),
    select: () => page.querySelector('[slot=end] ion-button') as HTMLIonButtonElement,
  };
}

it('lets as many cost centres be chosen as the block has time steps, and gives them in the order of the choice', async () => {
  const { project, tick, disabled, select } = await open(1, [3]);
  expect(select().disabled).toBe(true);
  // One hour in steps of 15 minutes allows four. With 3 already chosen, 2 and 1 make three, and 5
  // is the fourth, which brings the toast and locks the only box left, 4.
  tick(2);
  tick(1);
  expect([toasts, disabled()]).toEqual([[], []]);
  tick(5);
  expect([toasts, disabled()]).toEqual([['You can choose up to 4 cost centres for 1 hrs'], [4]]);
  tick(2, false);
  expect(disabled()).toEqual([]);
  select().click();
  expect(result).toEqual([3, 1, 5]);
  // The page must only filter what it shows: the project still has all six.
  expect(project.getCostCenters()).toHaveLength(6);
});

// The limits are 90 / 30 = 3 and 0 / 15 = 0, where the one chosen already fills the block. Hours
// of null set no limit, so there is no toast and `toasts[0]` is undefined.
it.each([
  ['full from the start', 1.5, [1, 2, 3], 30, 'You can choose up to 3 cost centres for 1.5 hrs', [4, 5]],
  ['without time', 0, [1], 15, 'Add time to enable more cost centres', [2, 3, 4, 5]],
  ['that has not been entered', null, [1, 2, 3, 4], 15, undefined, []],
])('a block %s', async (_, hours, chosen, step, toast, locked) => {
  const { disabled } = await open(hours, chosen, step);
  expect([toasts[0], disabled()]).toEqual([toast, locked]);
});

it('one cost centre has to stay', async () => {
  const { tick, select } = await open(2, [1]);
  tick(1, false);
  expect(select().disabled).toBe(true);
  expect(toasts).toEqual(['Select at least one cost centre to proceed. ']);
});
