import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { ScheduleRate } from './schedule-rate';
import { ScheduleRatesService } from './schedule-rates.service';

const rate = (Name: string, CompanyId: number, ShowInMobile: boolean, ActivityOnly: boolean) =>
  fromServer(ScheduleRate, { Id: Name.charCodeAt(0), Name, CompanyId, ShowInMobile, ActivityOnly });
const shown = rate('A', 1, true, false);
const ofActivities = rate('B', 1, true, true);
const hidden = rate('C', 1, false, false);
const otherHidden = rate('D', 1, false, false);
const elsewhere = rate('E', 2, true, false);

let rates: ScheduleRatesService;
const names = (found: ScheduleRate[]) => found.map(({ name }) => name).join('');

describe('the rates offered', () => {
  let isSharedDefaults: boolean;

  beforeEach(() => {
    isSharedDefaults = false;
    TestBed.configureTestingModule({ providers: withSqlite() });
    Object.assign(TestBed.inject(ConfigService), { isSharedDefaults: async () => isSharedDefaults });
    rates = TestBed.inject(ScheduleRatesService);
  });

  it.each([
    ['those for this device', [hidden, shown, ofActivities, elsewhere], 'A', 'AB'],
    ['one of the others if there are none', [hidden, otherHidden, elsewhere], 'C', 'C'],
    ['for activities also what is meant for them alone', [ofActivities, elsewhere], '', 'B'],
    ['nothing', [elsewhere], '', ''],
  ])('are %s', async (_, stored, forWork, forActivities) => {
    await rates.store(stored);
    expect([names(await rates.getScheduleRates(1)), names(await rates.getActivityScheduleRates(1))]).toEqual([
      forWork,
      forActivities,
    ]);
    expect((await rates.getDefault(1))?.name ?? '').toBe(forWork.charAt(0));
  });

  it('are everyone’s as soon as the companies share them', async () => {
    expect(await rates.getScheduleRates()).toEqual([]);
    await rates.store([shown, elsewhere]);
    expect(names(await rates.getScheduleRates(2))).toBe('E');
    isSharedDefaults = true;
    expect(names(await rates.getScheduleRates(2))).toBe('AE');
    expect(await rates.getScheduleRateById(`${elsewhere.tarVEXId}`)).toMatchObject({ name: 'E' });
  });
});
