import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { withSqlite } from '../../../testing/local-store';
import { TimeSelectionUtils } from '../../areas/time/time-selection-utils.service';
import { ToastService } from '../../base/basics/toast.service';
import { UserService } from '../../base/server/user.service';
import { BlockTimesComponent } from './block-times.component';
import { TimeSpan } from './manual-time-entry.component';

interface Picker {
  time: string;
  minuteValues: string;
}

describe('BlockTimesComponent', () => {
  /** What the technician does with the pickers that open, in turn. */
  let picks: { time: string; role?: 'cancel' }[];
  let pickers: string[];
  /** Resolves when a sheet that was closed is out of sight. */
  let going: Promise<void>;
  const toast = vi.fn(async () => {});

  beforeEach(() => {
    [picks, pickers] = [[], []];
    going = Promise.resolve();
    toast.mockClear();
    const create = async ({ componentProps }: { componentProps: Picker }) => {
      pickers.push(componentProps.time);
      const pick = picks.shift();
      return {
        present: () => new Promise(resolve => setTimeout(resolve)),
        onWillDismiss: async () => (pick ? { data: pick.time, role: pick.role ?? 'done' } : {}),
        onDidDismiss: () => going,
      };
    };
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        TimeSelectionUtils,
        { provide: ModalController, useValue: { create } },
        { provide: ToastService, useValue: { presentToast: toast } },
      ],
    });
    TestBed.inject(TimeSelectionUtils).timeBlockThreshold = 7;
  });

  async function open(initialStartTime: string | null, initialEndTime: string | null, isNew = false) {
    const fixture = TestBed.createComponent(BlockTimesComponent);
    const inputs = { minuteValues: '0,15,30,45', initialStartTime, initialEndTime, isNew };
    const set = async (changes: Partial<BlockTimesComponent>) => {
      for (const [name, value] of Object.entries(changes)) fixture.componentRef.setInput(name, value);
      await settle();
    };
    // The fields report a time one task later.
    const settle = async () => {
      for (let round = 0; round < 4; round++) {
        await new Promise(resolve => setTimeout(resolve));
        fixture.detectChanges();
      }
    };
    const told: string[] = [];
    fixture.componentInstance.newTime.subscribe(({ startTime, endTime }: TimeSpan) =>
      told.push(`${startTime} - ${endTime}`),
    );
    await set(inputs);
    const fields: HTMLButtonElement[] = [...fixture.nativeElement.querySelectorAll('button')];
    return {
      told,
      set,
      shown: () => fields.map(field => field.querySelector('time')!.textContent),
      tap: async (field: 0 | 1, ...next: typeof picks) => {
        picks = next;
        fields[field].click();
        await settle();
      },
    };
  }

  it.each([
    ['a start after the end moves the end', 0, '11:00', '11:00 - 11:15', 1],
    ['an earlier start leaves the end', 0, '09:00', '09:00 - 10:30', 0],
    ['an end at the start', 1, '10:00', '10:00 - 10:15', 1],
    ['midnight', 1, '00:00', '10:00 - 00:00', 0],
  ] as const)('tells both times once: %s', async (_, field, time, expected, toasts) => {
    const { told, tap } = await open('10:00', '10:30');
    await tap(field, { time });
    expect(told).toEqual([expected]);
    expect(toast).toHaveBeenCalledTimes(toasts);
  });

  it('asks for the end once the start is known, and keeps what was picked before a cancel', async () => {
    const { told, tap } = await open(null, null, true);
    await tap(0, { time: '09:00' }, { time: '12:30', role: 'cancel' });
    expect(told).toEqual(['09:00 - null']);
    await tap(1, { time: '12:45' });
    expect(told).toEqual(['09:00 - null', '09:00 - 12:45']);
    expect(pickers.slice(1)).toEqual(['09:15', '12:30']);
  });

  it('reports a time while its sheet is still closing, and opens the next sheet after that', async () => {
    const { told, tap } = await open(null, null, true);
    let hasGone = () => {};
    going = new Promise(resolve => (hasGone = resolve));
    await tap(0, { time: '09:00' });
    expect([told, pickers]).toEqual([['09:00 - null'], [expect.any(String)]]);
    hasGone();
    await vi.waitFor(() => expect(pickers.slice(1)).toEqual(['09:15']));
  });

  it('follows the page without telling it anything new', async () => {
    const { told, set, shown } = await open('08:00', '10:00');
    await set({ initialEndTime: '12:00' });
    expect(told).toEqual([]);
    await set({ initialStartTime: '13:00', initialEndTime: '14:00' });
    expect(told).toEqual(['13:00 - 14:00']);
    expect(shown()).toEqual(['01:00 pm', '02:00 pm']);
  });

  it('stays shut and silent while it is disabled', async () => {
    const { told, set, tap } = await open('08:00', '10:00');
    await set({ disabled: true });
    await tap(1);
    await set({ initialStartTime: '11:00' });
    expect([pickers, told]).toEqual([[], ['11:00 - 11:15']]);
    expect(toast).not.toHaveBeenCalled();
  });

  it('opens the picker at a minute that is offered, but only for a new block', async () => {
    await TestBed.inject(UserService).update({ isTime24: true });
    for (const isNew of [true, false]) {
      const { set, shown, tap } = await open('14:15', '14:45', isNew);
      await set({ minuteValues: '0,30' });
      expect(shown()).toEqual(['14:15', '14:45']);
      await tap(0);
      await tap(1);
    }
    expect(pickers).toEqual(['14:00', '14:30', '14:15', '14:45']);
  });
});
