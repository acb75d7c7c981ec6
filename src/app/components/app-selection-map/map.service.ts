import { Injectable, inject } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../../base/basics/log.service';
import { AppLauncherService } from '../../base/device/app-launcher.service';
import { DeviceAppService } from '../../base/device/device-app.service';
import { UserService } from '../../base/server/user.service';
import { MAP_OPTIONS, MapOption } from './map-options';

/** Shows an address in a maps app: on Android the phone's own, on iOS the one that the technician chooses. */
@Injectable({ providedIn: 'root' })
export class MapService {
  private readonly appLauncher = inject(AppLauncherService);
  private readonly deviceAppService = inject(DeviceAppService);
  private readonly logService = inject(LogService);
  private readonly modalController = inject(ModalController);
  private readonly userService = inject(UserService);

  async openMap(address: string): Promise<void> {
    const query = encodeURIComponent(address);
    const platform = this.deviceAppService.getDevicePlatform();
    if (platform === 'Android') return this.launch(`geo:0,0?q=${query}`);
    if (platform !== 'iOS') return;

    const map = await this.getIOSMapToOpen();
    if (!map) return;
    const url = map.url + query;
    await this.launch((await this.canOpen(url)) ? url : map.appStoreUrl);
  }

  /** The maps app to open. Nothing if the selection is closed without a choice. */
  private async getIOSMapToOpen(): Promise<MapOption | undefined> {
    const { defaultMapApp = 0, isAlways = false } = (await this.userService.getDefaultMapSettings()) ?? {};
    const app = isAlways ? defaultMapApp : await this.selectMap(defaultMapApp);
    return app === undefined ? undefined : (MAP_OPTIONS[app] ?? MAP_OPTIONS[0]);
  }

  private async selectMap(selected: number): Promise<number | undefined> {
    const { AppSelectionMapComponent } = await import('./app-selection-map.component');
    const modal = await this.modalController.create({
      component: AppSelectionMapComponent,
      componentProps: { selected },
      cssClass: 'map-selection-modal',
    });
    await modal.present();
    const { data: app, role } = await modal.onDidDismiss<number>();
    if (app !== undefined && role === 'Always') await this.useAlways(app);
    return app;
  }

  /** Stores the choice. If that fails, as on a full phone, the maps app opens all the same. */
  private async useAlways(defaultMapApp: number): Promise<void> {
    try {
      await this.userService.update({ defaultMapSettings: { defaultMapApp, isAlways: true } });
    } catch (error) {
      this.logService.err('openMap() user.update failed.', error);
    }
  }

  private async canOpen(url: string): Promise<boolean> {
    try {
      return await firstValueFrom(this.appLauncher.canOpenUrl$(url));
    } catch (error) {
      this.logService.log('openMap() appLauncher.canOpenUrl()$ failed.', error);
      return false;
    }
  }

  private async launch(url: string): Promise<void> {
    try {
      if (!(await firstValueFrom(this.appLauncher.openUrl$(url)))) throw 'No app took the address.';
    } catch (error) {
      this.logService.log('openMap() appLauncher.openUrl failed.', error);
    }
  }
}
