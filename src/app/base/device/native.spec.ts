import { TestBed } from '@angular/core/testing';
import { Observable, firstValueFrom } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { AppInfoService } from './app-info.service';
import { AppLauncherService } from './app-launcher.service';
import { BadgeService } from './badge.service';
import { BarcodeScannerService } from './barcode-scanner.service';
import { BrowserPluginService } from './browser-plugin.service';
import { CameraPluginService } from './camera-plugin.service';
import { ClipboardService } from './clipboard.service';
import { DeviceAppService } from './device-app.service';
import { DeviceService } from './device.service';
import { FileOpenerService } from './file-opener.service';
import { FileSystemPluginService } from './file-system-plugin.service';
import { GeolocationPluginService } from './geolocation-plugin.service';
import { LocalNotificationsService } from './local-notifications.service';
import { NativeSettingsPluginService } from './native-settings-plugin.service';
import { PushNotificationsService } from './push-notifications.service';
import { SplashPluginService } from './splash-plugin.service';
import { StatusBarPluginService } from './status-bar-plugin.service';
import { TextSizeService } from './text-size.service';

describe('A plain browser', () => {
  const reports = vi.fn();

  beforeEach(() => {
    reports.mockClear();
    TestBed.configureTestingModule({ providers: [{ provide: ErrorService, useValue: { throw: reports } }] });
  });

  // Callers and logs rely on these texts, even if one names another plugin or operation than the one that was called.
  it.each<[string, () => Observable<unknown>]>([
    ['AppLauncher.canOpenUrl$', () => TestBed.inject(AppLauncherService).canOpenUrl$('geo:0,0')],
    ['AppLauncher.openUrl$', () => TestBed.inject(AppLauncherService).openUrl$('geo:0,0')],
    ['BarcodeScanner.checkPermission$', () => TestBed.inject(BarcodeScannerService).checkAndRequestPermissions$()],
    ['BarcodeScanner.checkPermission$', () => TestBed.inject(BarcodeScannerService).scanCode$()],
    ['BarcodeScanner.checkPermission$', () => TestBed.inject(BarcodeScannerService).stopScan$()],
    ['Camera.getPhoto$', () => TestBed.inject(CameraPluginService).getPhotoWithBase64$()],
    ['Camera.getPhoto$', () => TestBed.inject(CameraPluginService).getPhotoWithDataURL$()],
    ['Camera.checkPermissions$', () => TestBed.inject(CameraPluginService).checkAndRequestPermissions$()],
    ['Camera.requestPermissions$', () => TestBed.inject(CameraPluginService).requestPermissions$()],
    ['Camera.pickImages$', () => TestBed.inject(CameraPluginService).pickImageWithBase64$()],
    ['Clipboard.write$', () => TestBed.inject(ClipboardService).write$('0400 111 222')],
    ['Geolocation.getCurrentPosition$', () => TestBed.inject(GeolocationPluginService).getCurrentPosition$()],
    ['Geolocation.checkPermissions$', () => TestBed.inject(GeolocationPluginService).checkAndRequestPermissions$()],
    ['Geolocation.requestPermissions$', () => TestBed.inject(GeolocationPluginService).requestPermissions$()],
    ['NativeSettings.open$', () => TestBed.inject(NativeSettingsPluginService).applicationDetails$()],
    ['Device.getInfo$', () => TestBed.inject(DeviceService).getInfo$()],
    ['App.getInfo$', () => TestBed.inject(AppInfoService).getInfo$()],
    ['FileOpener.open$', () => TestBed.inject(FileOpenerService).open$('plan.pdf')],
    ['Badge.isSupported$', () => TestBed.inject(BadgeService).set$(1)],
    ['PushNotifications.checkPermissions$', () => TestBed.inject(PushNotificationsService).requestPermissions$()],
    ['PushNotifications.register$', () => TestBed.inject(PushNotificationsService).register$()],
    [
      'PushNotifications.removeAllDeliveredNotifications$',
      () => TestBed.inject(PushNotificationsService).removeAllDeliveredNotifications$(),
    ],
    [
      'PushNotifications.schedule$',
      () => TestBed.inject(LocalNotificationsService).schedule$({ id: 1, title: 'Schedule', body: '' }),
    ],
    [
      'StatusBar.setOverlaysWebView$',
      () => TestBed.inject(StatusBarPluginService).setOverlaysWebView$({ overlay: true }),
    ],
    ['StatusBar.setBackgroundColor$', () => TestBed.inject(StatusBarPluginService).setBackgroundColor$({ color: '' })],
    ['SplashPluginService.hide$', () => TestBed.inject(SplashPluginService).hide$()],
    ['TextZoom.getPreferred$', () => TestBed.inject(TextSizeService).adopt$()],
    ['Browser.open$', () => TestBed.inject(BrowserPluginService).open$('https://example.com')],
    ['Filesystem.readdir$', () => TestBed.inject(FileSystemPluginService).list$('logs')],
  ])('fails with %s', async (operation, call) => {
    await expect(firstValueFrom(call())).rejects.toThrow(new Error(`NotNativePlatform - ${operation}`));
    expect(document.body.className).toBe('');
    expect(reports).not.toHaveBeenCalled();
  });

  it('reports the operations that attachments rely on, and fails with their code', async () => {
    const fileSystem = TestBed.inject(FileSystemPluginService);
    await expect(firstValueFrom(fileSystem.readFileWithBase64Prefix$('file:///a.jpg'))).rejects.toThrow(
      new Error('e-007-005-000'),
    );
    expect(reports).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ code: 'e-007-005-000' }), {
      location: 'fileSystemPluginService.readFile$',
    });
  });

  it('knows nothing of the device', async () => {
    const service = TestBed.inject(DeviceAppService);
    const information = await firstValueFrom(service.getDeviceInfo());
    expect(Object.values(information)).toEqual(Array(6).fill('N/A'));
    expect(service.getDevicePlatform()).toBeUndefined();
  });
});
