import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import {
  IonAccordion,
  IonAccordionGroup,
  IonCheckbox,
  IonChip,
  IonContent,
  IonIcon,
  IonItem,
  IonLabel,
  IonList,
  IonSelect,
  IonSelectOption,
  IonToggle,
  ModalController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../../environments/environment';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { DeviceAppService, DeviceInformation } from '../../../services/device/device-app.service';
import { ConfigService } from '../../../services/server/config.service';
import { DEFAULT_MODULES, asDefault } from '../../../services/server/default-modules';
import { User } from '../../../services/server/user';
import { UserAPIService } from '../../../services/server/user-api.service';
import { UserService } from '../../../services/server/user.service';
import { EventService } from '../../../services/shell/event.service';
import { DEFAULT_LANGUAGE } from '../../../services/shell/language.service';
import { LogService } from '../../../services/shell/log.service';
import { MAP_OPTIONS } from '../../../services/shell/map-options';
import { SyncErrorPage } from '../sync-error/sync-error.page';

/** The technician's own settings, each stored as soon as it is changed. */
@Component({
  selector: 'page-settings',
  templateUrl: './settings.page.html',
  styleUrl: './settings.page.scss',
  imports: [
    IonAccordion,
    IonAccordionGroup,
    IonCheckbox,
    IonChip,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSelect,
    IonSelectOption,
    IonToggle,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SettingsPage implements OnInit {
  private readonly configService = inject(ConfigService);
  private readonly deviceApp = inject(DeviceAppService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly modalController = inject(ModalController);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  readonly isDev = environment.NAME === 'dev';
  readonly isIOS = this.deviceApp.getDevicePlatform() === 'iOS';
  readonly defaultLanguage = DEFAULT_LANGUAGE;
  readonly modules = DEFAULT_MODULES;
  readonly maps = MAP_OPTIONS;

  user = this.userService.create();
  domain = '';
  languages: { id: string; name: string }[] = [];
  device?: DeviceInformation;

  ngOnInit(): void {
    const logFailure = (call: string) => (error: unknown) => this.logService.log(`ngOnInit() ${call} failed.`, error);
    this.loadUser().catch(logFailure('userService.get'));
    this.configService
      .getLanguages()
      .then(languages => (this.languages = languages))
      .catch(logFailure('configService.getLanguages'));
    this.deviceApp.getDeviceInfo().subscribe({
      next: device => (this.device = device),
      error: logFailure('deviceApp.getDeviceInfo'),
    });
  }

  private async loadUser(): Promise<void> {
    this.user = (await this.userService.get()) ?? this.user;
    this.domain = this.userService.getDomain(this.user);
  }

  async setLanguage(preferredLanguage: string): Promise<void> {
    this.eventService.publish('EVENT_TRANSLATION_CHANGE_LANGUAGE', preferredLanguage);
    await this.change({ preferredLanguage, prevPreferredLanguage: this.user.preferredLanguage });
    await this.userAPIService.sendLanguage();
  }

  async setDownloadImages(downloadImages: boolean): Promise<void> {
    await this.change({ downloadImages });
  }

  async setDefaultSettings(module: (typeof DEFAULT_MODULES)[number]): Promise<void> {
    await this.change(asDefault(module));
  }

  async setDefaultMapApp(defaultMapApp: number): Promise<void> {
    await this.change({ defaultMapSettings: { defaultMapApp, isAlways: false } });
  }

  async setTimeSettings(isTime24: boolean): Promise<void> {
    await this.change({ isTime24 });
    this.eventService.publish('EVENT_TIME_FORMAT_UPDATE');
  }

  async openErrorScreen(): Promise<void> {
    const modal = await this.modalController.create({ component: SyncErrorPage });
    await modal.present();
  }

  private async change(fields: Partial<User>): Promise<void> {
    this.user = { ...this.user, ...fields };
    await this.userService.update(fields);
  }
}
