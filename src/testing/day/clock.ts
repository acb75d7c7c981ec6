import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAMPLE_LOGIN } from '../../../dev/tenant/sample/company';
import type { State } from '../../../dev/tenant/sample/sample';
import { ClockOnOffService } from '../../app/areas/time/clock-on-off.service';
import { CLOCK_OFF, CLOCK_ON, UNDO_CLOCK_OFF } from '../../app/areas/time/clock-record';
import { NavParamsService } from '../../app/base/basics/nav-params.service';
import { Deeds, TODAY, deed, unlessLoggedOut } from './deeds';

/** Clock-ons and clock-offs of the technician. */
export class Clock implements Deeds {
  private readonly told: string[] = [];

  readonly all = {
    /** Taps the clock button of the agenda. If recorded time has gaps, the technician may take the clock-off back. */
    clock: deed([fc.boolean()], async isClockContinue => {
      const clock = TestBed.inject(ClockOnOffService);
      const status = await unlessLoggedOut(clock.setupClock(TODAY));
      if (status === CLOCK_ON) {
        expect(this.told).toEqual([]);
        await clock.clockOn();
        this.told.push('on');
      } else if (status === CLOCK_OFF) {
        const gaps = await clock.clockOff();
        this.told.push('off');
        if (!gaps) return;
        clock.unanswered = { ...gaps, page: '' };
        TestBed.inject(NavParamsService).navParams = { isClockContinue };
        await clock.processServiceData();
        if (!isClockContinue) this.told.push('on again');
      } else if (status === UNDO_CLOCK_OFF) {
        await clock.undoClockOff();
        this.told.push('on again');
      }
    }),
  };

  async check({ clockTimes, users }: State): Promise<void> {
    const there = clockTimes.map(({ ClockOnTime, ClockOffTime }) =>
      ClockOnTime ? 'on' : ClockOffTime.length > TODAY.length ? 'off' : 'on again',
    );
    // A clock-off with gaps is sent again when the technician has chosen what to do about them.
    expect(there.filter((step, index) => step !== 'off' || there[index - 1] !== step)).toEqual(this.told);
    const { ClockOnTime, ClockOffTime } = users[SAMPLE_LOGIN.username].profile['ClockOnOff'];
    const { startTimeClockOn = '-', endTimeClockOff } =
      (await TestBed.inject(ClockOnOffService).getExistingUserData()) ?? {};
    expect([startTimeClockOn, endTimeClockOff || '-']).toEqual([ClockOnTime, ClockOffTime]);
  }
}
