import { TestBed } from '@angular/core/testing';
import { onPhone } from '../../../testing/phone';
import { AlertOptions, AlertService } from '../../base/basics/alert.service';
import { LoadingService } from '../../base/basics/loading.service';
import { ToastService } from '../../base/basics/toast.service';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { GeoLocationService } from './geo-location.service';

const Geolocation = { checkPermissions: vi.fn(), requestPermissions: vi.fn(), getCurrentPosition: vi.fn() };
const NativeSettings = { open: vi.fn() };
const found = { geoLocationSucces: true, latitude: -27.5, longitude: 153 };
const allowed = { geoLocationSucces: true, latitude: null, longitude: null };
const refused = { ...allowed, geoLocationSucces: false };

let alert: AlertOptions | undefined;
let toasts: string[];
let loader: string[];

beforeEach(() => {
  alert = undefined;
  toasts = [];
  loader = [];
  Object.assign(TestBed.inject(AlertService), { present: async (options: AlertOptions) => (alert = options) });
  Object.assign(TestBed.inject(ToastService), { presentToast: async (text: string) => toasts.push(text) });
  Object.assign(TestBed.inject(LoadingService), {
    present: async () => loader.push('shown'),
    dismiss: async () => loader.push('gone'),
  });
});

afterEach(() => void vi.useRealTimers());

function ask(setting: number | undefined) {
  Object.assign(TestBed.inject(TimesheetConfigService), { getGeoStampingByCompanyId: async () => setting });
  return TestBed.inject(GeoLocationService).getGeoLocationSuccess(1);
}

it('a browser lets every step go on', async () => {
  expect(await ask(2)).toEqual(allowed);
  expect(await TestBed.inject(GeoLocationService).isLocationServiceOn(1)).toBe(true);
});

describe('on a phone', () => {
  beforeEach(() => {
    vi.resetAllMocks();
    onPhone({ Geolocation, NativeSettings });
    Geolocation.getCurrentPosition.mockResolvedValue({ coords: { latitude: -27.5, longitude: 153 } });
  });

  const turnedOff = new Error('Location services are not enabled.');
  const permission = (location: string) => ({ location, coarseLocation: location });

  it.each([
    ['no position is wanted', 0, permission('granted'), true, allowed, {}],
    ['the setting is unknown', undefined, permission('granted'), true, null, {}],
    ['one is found', 1, permission('granted'), true, found, {}],
    ['one is wanted and none found', 1, permission('denied'), false, allowed, { toast: 'Location not recorded.' }],
    ['one is wanted and location is off', 1, turnedOff, false, allowed, {}],
    ['one is needed and found', 2, permission('granted'), true, found, {}],
    ['one is needed and none found', 2, permission('granted'), false, refused, { alert: 'Unable to get location' }],
    ['one is needed and location is off', 2, turnedOff, false, null, { alert: 'Unable to get location' }],
    ['one is needed and denied', 2, permission('denied'), true, false, { alert: 'Location permission denied' }],
  ])('position: %s', async (_, setting, status, isFound, answer, told: { toast?: string; alert?: string }) => {
    if (status instanceof Error) Geolocation.checkPermissions.mockRejectedValue(status);
    else Geolocation.checkPermissions.mockResolvedValue(status);
    if (!isFound) Geolocation.getCurrentPosition.mockRejectedValue(new Error('No position'));
    expect(await ask(setting).catch(refusal => refusal)).toEqual(answer);
    expect(alert?.title).toBe(told.alert);
    expect(toasts).toEqual(told.toast ? [expect.stringContaining(told.toast)] : []);
    expect(loader.length % 2).toBe(0);
  });

  it('asks for the permission first, and opens the settings if it was denied', async () => {
    Geolocation.checkPermissions.mockResolvedValue(permission('prompt'));
    Geolocation.requestPermissions.mockResolvedValue(permission('granted'));
    expect(await ask(2)).toEqual(found);
    Geolocation.requestPermissions.mockResolvedValue(permission('denied'));
    await expect(ask(2)).rejects.toBe(false);
    alert!.proceedHandler!({});
    await vi.waitFor(() =>
      expect(NativeSettings.open).toHaveBeenCalledWith({ optionAndroid: 'application_details', optionIOS: 'app' }),
    );
  });

  it('waits ten seconds for a position', async () => {
    vi.useFakeTimers();
    Geolocation.checkPermissions.mockResolvedValue(permission('granted'));
    Geolocation.getCurrentPosition.mockReturnValue(new Promise(() => {}));
    const answer = ask(2);
    await vi.advanceTimersByTimeAsync(9_999);
    expect(loader).toEqual(['shown']);
    await vi.advanceTimersByTimeAsync(1);
    expect(await answer).toEqual(refused);
    expect(loader).toEqual(['shown', 'gone']);
  });
});
