import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { PermissionStatus, Position } from '@capacitor/geolocation';
import { TranslateService } from '@ngx-translate/core';
import { Observable, firstValueFrom } from 'rxjs';
import { AlertService } from '../../base/basics/alert.service';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { GeolocationPluginService } from '../../base/device/geolocation-plugin.service';
import { NativeSettingsPluginService } from '../../base/device/native-settings-plugin.service';
import {
  GEOSTAMPING_DISABLE,
  GEOSTAMPING_ENABLE,
  GEOSTAMPING_FORCE,
  TimesheetConfig,
} from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';

export interface GeoLocationResult {
  /** Whether the step that needs the position may go on. */
  geoLocationSucces: boolean;
  latitude: number | null;
  longitude: number | null;
}

type CompanyId = number | null | undefined;

/**
 * Finds the position for a technician's step, such as the start of travel. The company decides whether it wants a
 * position, and whether the step may go on without one.
 */
@Injectable({ providedIn: 'root' })
export class GeoLocationService {
  private readonly geolocation = inject(GeolocationPluginService);
  private readonly nativeSettings = inject(NativeSettingsPluginService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly alertService = inject(AlertService);
  private readonly loadingService = inject(LoadingService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly logService = inject(LogService);

  geoStampingSetting?: TimesheetConfig['geoStamping'];

  /** Null means that the step may not go on. So does a failure with `false`, which follows a denied permission. */
  async getGeoLocationSuccess(companyId: CompanyId): Promise<GeoLocationResult | null> {
    const log = (text: string) => this.log(`getGeoLocationSuccess(): ${text}`);
    if (!Capacitor.isNativePlatform()) {
      log('is Not Native Platform');
      return withoutPosition(true);
    }
    switch (await this.readSetting(companyId)) {
      case GEOSTAMPING_DISABLE:
        log('GEOSTAMPING_DISABLE');
        return withoutPosition(true);
      case GEOSTAMPING_ENABLE:
        log('GEOSTAMPING_ENABLE');
        return this.onEnableSetting();
      case GEOSTAMPING_FORCE:
        log(`GEOSTAMPING_FORCE ${companyId}`);
        return this.onForceSetting(companyId);
      default:
        log('default');
        return null;
    }
  }

  /**
   * The position for a step, or null if the step may not go on. A missing permission or a location that is turned off
   * has been explained to the technician.
   */
  async getPositionForStep(companyId: CompanyId): Promise<GeoLocationResult | null> {
    const result = await this.getGeoLocationSuccess(companyId).catch(() => null);
    return result?.geoLocationSucces ? result : null;
  }

  async onEnableSetting(): Promise<GeoLocationResult> {
    if (!(await this.checkIfDeviceLocationEnabled())) return withoutPosition(true);
    const result = await this.getGeolocation();
    if (!result.geoLocationSucces)
      await this.toastService.presentToast(
        Capacitor.getPlatform() === 'android'
          ? this.translate.instant(
              'Location not recorded. Your device Location and Google Location Accuracy settings must be turned on.',
            )
          : this.translate.instant('Location not recorded. Your device Location settings must be turned on.'),
      );
    return { ...result, geoLocationSucces: true };
  }

  async onForceSetting(companyId: CompanyId): Promise<GeoLocationResult | null> {
    if (!(await this.isLocationServiceOn(companyId))) {
      this.log('onForceSetting(): isLocationServiceOn failed.');
      return null;
    }
    const result = await this.getGeolocation();
    this.log('onForceSetting(): locationDetails: ', result);
    if (!result.geoLocationSucces) this.changeLocationMode();
    return result;
  }

  /**
   * Whether the device's location is turned on. If the company doesn't insist on positions, the answer is always true.
   * Fails with `false` if the permission is denied.
   */
  async isLocationServiceOn(companyId: CompanyId): Promise<boolean> {
    if (!Capacitor.isNativePlatform()) return true;
    const setting = await this.readSetting(companyId);
    if (setting === GEOSTAMPING_ENABLE || setting === GEOSTAMPING_DISABLE) return true;
    const isDeviceLocationIsOn = await this.checkIfDeviceLocationEnabled();
    this.log('isLocationServiceOn(): ', { isDeviceLocationIsOn });
    if (!isDeviceLocationIsOn) {
      this.changeLocationMode();
      return false;
    }
    const appLocationStatus = await this.getLocationAutorizationStatus();
    this.log('isLocationServiceOn(): ', { appLocationStatus });
    this.log('isLocationServiceOn(): return true');
    return true;
  }

  async getGeolocation(): Promise<GeoLocationResult> {
    await this.displayLoader();
    const position = await this.attempt<Position>(
      'getGeolocation() geolocation.getCurrentPosition failed.',
      this.geolocation.getCurrentPosition$(),
    );
    this.log('getGeolocation(): geoposition: ', position);
    await this.loadingService.dismiss();
    if (!position?.coords) return withoutPosition(false);
    const { latitude, longitude } = position.coords;
    return { geoLocationSucces: true, latitude, longitude };
  }

  displayLoader(): Promise<void> {
    return this.loadingService.present({ content: this.translate.instant('Getting location details...') });
  }

  /**
   * Whether the device's location is turned on. While it is off, the plugin gives no permission status at all, not even
   * a denied one.
   */
  async checkIfDeviceLocationEnabled(): Promise<boolean> {
    const permissionStatus = await this.getPermissions('checkIfDeviceLocationEnabled()');
    this.logService.log('checkIfDeviceLocationEnabled() permissionStatus: ', null, permissionStatus);
    return !!permissionStatus;
  }

  async checkIfDeviceLocationPermissionGranted(): Promise<boolean> {
    const status = await this.getPermissions('checkIfDeviceLocationPermissionGranted()');
    return status?.location === 'granted' || status?.coarseLocation === 'granted';
  }

  /** Tells the technician if the app may not use the location, and then fails with `false`. */
  async getLocationAutorizationStatus(): Promise<true> {
    const authStatus = await this.checkIfDeviceLocationPermissionGranted();
    this.log('getLocationAutorizationStatus(): authStatus: ', authStatus);
    if (authStatus) return true;
    await this.alertService.present({
      type: 'confirm',
      title: this.translate.instant('Location permission denied'),
      message: [
        this.translate.instant('Access to the location has previously been denied.'),
        this.translate.instant('Would you like to open the application settings to change permissions?'),
      ].join('\n\n'),
      proceedText: this.translate.instant('Proceed'),
      proceedHandler: () =>
        this.attempt(
          'getLocationAutorizationStatus() nativeSettings.applicationDetails failed.',
          this.nativeSettings.applicationDetails$(),
        ),
    });
    throw false;
  }

  changeLocationMode(): void {
    const message =
      Capacitor.getPlatform() === 'android'
        ? this.translate.instant('Your device Location and Google Location Accuracy settings must be turned on.')
        : this.translate.instant('Your device Location settings must be turned on.');
    this.log('changeLocationMode(): message: ', message);
    void this.alertService.present({
      type: 'confirm',
      title: this.translate.instant('Unable to get location'),
      message,
      proceedText: this.translate.instant('Change settings'),
      proceedHandler: () => this.openDeviceLocationSetting(),
    });
  }

  openDeviceLocationSetting(): void {
    void this.attempt(
      'openDeviceLocationSetting() nativeSettings.openLocation failed.',
      this.nativeSettings.openLocation$(),
    );
  }

  private async readSetting(companyId: CompanyId): Promise<TimesheetConfig['geoStamping'] | undefined> {
    this.geoStampingSetting = await this.timesheetConfigService.getGeoStampingByCompanyId(companyId);
    this.log('geoStampingSetting: ', this.geoStampingSetting);
    return this.geoStampingSetting;
  }

  private getPermissions(caller: string): Promise<PermissionStatus | undefined> {
    return this.attempt(
      `${caller} geolocation.checkPermissions failed.`,
      this.geolocation.checkAndRequestPermissions$(),
    );
  }

  /** The answer of a plugin. A failure is logged, and gives undefined. */
  private async attempt<T>(failure: string, call$: Observable<T>): Promise<T | undefined> {
    try {
      return await firstValueFrom(call$);
    } catch (error) {
      this.logService.err(failure, error);
      return undefined;
    }
  }

  private log(text: string, data?: unknown): void {
    this.logService.log(`[GeoLocationService] ${text}`, null, data);
  }
}

const withoutPosition = (geoLocationSucces: boolean): GeoLocationResult => ({
  geoLocationSucces,
  latitude: null,
  longitude: null,
});
