import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { withSqlite } from '../../../testing/local-store';
import { onPhone } from '../../../testing/phone';
import { DeviceAppService } from '../../base/device/device-app.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { MapService } from './map.service';

type Settings = User['defaultMapSettings'];

describe('MapService', () => {
  const canOpenUrl = vi.fn();
  const openUrl = vi.fn();
  const selectionEnds = vi.fn();
  const openMap = (): Promise<void> => TestBed.inject(MapService).openMap('12 Wharf St #4 & 5');
  const QUERY = '12%20Wharf%20St%20%234%20%26%205';

  beforeEach(() => {
    canOpenUrl.mockReset().mockResolvedValue({ value: true });
    openUrl.mockReset().mockResolvedValue({ completed: true });
    selectionEnds.mockReset().mockRejectedValue('Nothing is to be asked.');
    onPhone({ AppLauncher: { canOpenUrl, openUrl } });
    const selection = { present: vi.fn(), onDidDismiss: selectionEnds };
    TestBed.configureTestingModule({
      providers: [withSqlite(), { provide: ModalController, useValue: { create: async () => selection } }],
    });
  });

  describe('on an iPhone', () => {
    beforeEach(() => vi.spyOn(TestBed.inject(DeviceAppService), 'getDevicePlatform').mockReturnValue('iOS'));

    const google = { defaultMapApp: 1, isAlways: false };
    const alwaysGoogle = { defaultMapApp: 1, isAlways: true };

    it.each<[string, Settings, object | undefined, string[], Settings]>([
      ['another app once', google, { data: 2, role: 'JustOnce' }, [`waze://?q=${QUERY}`], google],
      [
        'an app from now on',
        google,
        { data: 0, role: 'Always' },
        [`maps:q=${QUERY}`],
        { ...alwaysGoogle, defaultMapApp: 0 },
      ],
      ['the usual app unasked', alwaysGoogle, undefined, [`comgooglemaps://?q=${QUERY}`], alwaysGoogle],
      ['nothing without a choice', google, { role: 'backdrop' }, [], google],
    ])('opens %s', async (_, settings, choice, urls, settingsAfterwards) => {
      const userService = TestBed.inject(UserService);
      await userService.update({ defaultMapSettings: settings });
      if (choice) selectionEnds.mockResolvedValue(choice);
      await openMap();
      expect(openUrl.mock.calls).toEqual(urls.map(url => [{ url }]));
      expect(await userService.getDefaultMapSettings()).toEqual(settingsAfterwards);
    });

    it('shows the way even if a full phone can’t store the choice', async () => {
      selectionEnds.mockResolvedValue({ data: 2, role: 'Always' });
      vi.spyOn(TestBed.inject(UserService), 'update').mockRejectedValue('disk full');
      await openMap();
      expect(openUrl).toHaveBeenCalledExactlyOnceWith({ url: `waze://?q=${QUERY}` });
    });

    it('leads to the App Store if the app is missing', async () => {
      canOpenUrl.mockResolvedValue({ value: false });
      await TestBed.inject(UserService).update({ defaultMapSettings: alwaysGoogle });
      await openMap();
      expect(openUrl).toHaveBeenCalledExactlyOnceWith({ url: 'https://apps.apple.com/app/id585027354' });
    });
  });

  it('leaves the choice of the app to Android', async () => {
    await openMap();
    expect(openUrl).toHaveBeenCalledExactlyOnceWith({ url: `geo:0,0?q=${QUERY}` });
  });
});
