import { Injectable } from '@angular/core';
import { AndroidSettings, IOSSettings, NativeSettings } from 'capacitor-native-settings';
import { Observable } from 'rxjs';
import { native$ } from './native';

/** Opens pages of the device's settings. */
@Injectable({ providedIn: 'root' })
export class NativeSettingsPluginService {
  /** Opens the settings of this app. */
  applicationDetails$(): Observable<{ status: boolean }> {
    return open$(AndroidSettings.ApplicationDetails, IOSSettings.App);
  }

  openLocation$(): Observable<{ status: boolean }> {
    return open$(AndroidSettings.Location, IOSSettings.LocationServices);
  }
}

const open$ = (optionAndroid: AndroidSettings, optionIOS: IOSSettings) =>
  native$('NativeSettings.open$', () => NativeSettings.open({ optionAndroid, optionIOS }));
