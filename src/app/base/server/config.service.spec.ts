import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ToastService } from '../basics/toast.service';
import { ServerRecord } from '../store/server-record';
import { APIService } from './api.service';
import { ConfigAPIService } from './config-api.service';
import { ConfigService } from './config.service';

describe('company settings', () => {
  const get = vi.fn();
  let config: ConfigService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [withSqlite(), { provide: APIService, useValue: { get } }] });
    config = TestBed.inject(ConfigService);
  });

  const download = (server: ServerRecord) => {
    get.mockResolvedValue(server);
    return TestBed.inject(ConfigAPIService).updateConfig();
  };

  it('answer nothing before the first download', async () => {
    expect(await config.isMultiCompany()).toBeUndefined();
    expect(await config.getIsMultipleComapniesAssigned()).toBe(false);
    expect(await config.compareVersionTarVEX('20.2.5')).toBe(-1);
    await expect(config.getLanguages()).rejects.toBeDefined();
  });

  it.each([
    ['a single company shares everything', { IsMultiCompany: false }, true, true],
    ['several companies share what is said', { IsMultiCompany: true, SharedDefaults: true }, true, false],
    ['also in numbers', { IsMultiCompany: 1, SharedDefaults: 1, SharedCatalog: 0 }, true, false],
  ])('%s', async (_, Company, defaults, catalogue) => {
    await download({ Settings: { Company } });
    expect(await config.isSharedDefaults()).toBe(defaults);
    expect(await config.isSharedCatalog()).toBe(catalogue);
  });

  const SupportedCountries = { UNITED_STATES: 'United States' };
  it.each([
    ['the United States', { Settings: { Country: 'United States', SupportedCountries } }, false],
    ['another country', { Settings: { Country: 'Australia', SupportedCountries } }, true],
    ['an unknown country', {}, true],
  ])('say whether prices include tax in %s', async (_, server, incTax) => {
    await download(server);
    expect(await config.getIncTax()).toBe(incTax);
  });

  it.each([
    [{ TimeSheetSettings: { TodayRunSheetShows: 0 } }, 0, false],
    [{ TimeSheetSettings: { TodayRunSheetShows: false } }, 0, false],
    [{ TimeSheetSettings: { TodayRunSheetShows: null } }, null, false],
    [{ TimeSheetSettings: { TodayRunSheetShows: 2 } }, 2, true],
    [{}, 1, true],
  ])('with %o say whether due jobs are listed', async (server, shows, isIncluded) => {
    await download(server);
    expect(await config.getTodayRunSheetShows()).toBe(shows);
    expect(await config.isIncludeDueJobsQuotes()).toBe(isIncluded);
  });

  it('show why the download failed', async () => {
    const presentToast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
    get.mockRejectedValue('Server error');
    await expect(TestBed.inject(ConfigAPIService).updateConfig()).rejects.toBe('Server error');
    expect(presentToast).toHaveBeenCalledWith('Server error', expect.anything());

    presentToast.mockClear();
    const expired = 'Sorry, your session has expired.  You will need to log in again to continue.';
    get.mockRejectedValue(expired);
    await expect(TestBed.inject(ConfigAPIService).updateConfig()).rejects.toBe(expired);
    expect(presentToast).not.toHaveBeenCalled();
  });
});
