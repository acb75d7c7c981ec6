/*
 * Checks which URL is opened for an address, depending on the platform, the user's stored settings
 * and what is tapped in the selection. The launcher is mocked: `canOpenUrl` says whether an app is
 * there, and `openUrl` records the outcome. The selection is a real modal in the document, so the
 * tests find and click its buttons while `openMap` is still pending.
 */
import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { onPhone } from '../../../testing/phone';
import { DeviceAppService } from '../device/device-app.service';
import { User } from '../server/user';
import { UserService } from '../server/user.service';
import { MapService } from './map.service';

describe('MapService', () => {
  const canOpenUrl = vi.fn();
  const openUrl = vi.fn();
  const openMap = (): Promise<void> => TestBed.inject(MapService).openMap('12 Wharf St #4 & 5');
  // The address from the line above, encoded: a space becomes %20, `#` becomes %23 and `&` becomes
  // %26. Unencoded, `#` would start a fragment and `&` another parameter, and the address would be
  // cut short.
  const QUERY = '12%20Wharf%20St%20%234%20%26%205';

  // `expect.fail` throws while no modal shows, which makes `waitFor` try again until one does.
  const selection = (): Promise<HTMLIonModalElement> =>
    vi.waitFor(() => document.querySelector('ion-modal.show-modal') ?? expect.fail('No selection shows.'));
  const tap = async (text: string): Promise<void> => {
    const buttons = (await selection()).querySelectorAll<HTMLElement>('ion-segment-button, ion-button');
    [...buttons].find(({ textContent }) => textContent!.trim() === text)!.click();
  };

  beforeEach(() => {
    // The reset also drops the calls of earlier tests, which the checks for exactly one call would
    // otherwise count. It removes the answers too, so they are set anew.
    canOpenUrl.mockReset().mockResolvedValue({ value: true });
    openUrl.mockReset().mockResolvedValue({ completed: true });
    onPhone({ AppLauncher: { canOpenUrl, openUrl } });
    TestBed.configureTestingModule({ providers: withSqlite() });
  });

  describe('on an iPhone', () => {
    beforeEach(() => vi.spyOn(TestBed.inject(DeviceAppService), 'getDevicePlatform').mockReturnValue('iOS'));

    type Settings = User['defaultMapSettings'];
    const google = { defaultMapApp: 1, isAlways: false };
    const alwaysGoogle = { defaultMapApp: 1, isAlways: true };

    // Each row gives a name, the settings before, the texts to tap, the expected URL and the
    // settings after. In the first, Waze opens, yet the stored choice stays 1 because of JUST
    // ONCE. In the second, ALWAYS turns `isAlways` to true. The last has nothing to tap, since no
    // selection is expected.
    it.each<[string, Settings, string[], string, Settings]>([
      ['another app, this time only', google, ['Waze', 'JUST ONCE'], `waze://?q=${QUERY}`, google],
      ['the app of last time, from now on', google, ['ALWAYS'], `comgooglemaps://?q=${QUERY}`, alwaysGoogle],
      ['Apple Maps, with which everybody begins', undefined, ['JUST ONCE'], `maps:q=${QUERY}`, undefined],
      ['the app that always does', alwaysGoogle, [], `comgooglemaps://?q=${QUERY}`, alwaysGoogle],
    ])('opens %s', async (_, settings, taps, url, settingsAfterwards) => {
      const userService = TestBed.inject(UserService);
      await userService.update({ defaultMapSettings: settings });
      // Not awaited yet: the promise settles only after the taps below, so waiting here would
      // block the test.
      const opening = openMap();
      for (const text of taps) await tap(text);
      await opening;
      expect(openUrl).toHaveBeenCalledExactlyOnceWith({ url });
      expect(await userService.getDefaultMapSettings()).toEqual(settingsAfterwards);
    });

    it('opens nothing when the selection is closed', async () => {
      const opening = openMap();
      // Closes the modal without a tap on any button; `openMap` must still resolve, or the next
      // line would hang.
      await (await selection()).dismiss();
      await opening;
      expect(openUrl).not.toHaveBeenCalled();
    });

    it('leads to where a missing app is to be had', async () => {
      canOpenUrl.mockResolvedValue({ value: false });
      // With `isAlways` set no selection comes up, so the test reaches the check for the app
      // directly.
      await TestBed.inject(UserService).update({ defaultMapSettings: alwaysGoogle });
      await openMap();
      expect(openUrl).toHaveBeenCalledExactlyOnceWith({ url: 'https://apps.apple.com/app/id585027354' });
    });
  });

  it('leaves the choice of the app to Android', async () => {
    await openMap();
    // The URL names no app, and no selection is tapped, so the system decides what opens it.
    expect(openUrl).toHaveBeenCalledExactlyOnceWith({ url: `geo:0,0?q=${QUERY}` });
  });
});
