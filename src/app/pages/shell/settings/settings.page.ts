import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonAccordion } from '@ionic/angular/ion-accordion';
import { IonAccordionGroup } from '@ionic/angular/ion-accordion-group';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../../environments/environment';
import { EventService } from '../../../base/basics/event.service';
import { failureText } from '../../../base/basics/failure-text';
import { DEFAULT_LANGUAGE } from '../../../base/basics/language.service';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { DeviceAppService, DeviceInformation } from '../../../base/device/device-app.service';
import { ConfigService } from '../../../base/server/config.service';
import { User } from '../../../base/server/user';
import { UserAPIService } from '../../../base/server/user-api.service';
import { UserService } from '../../../base/server/user.service';
import { MAP_OPTIONS } from '../../../components/app-selection-map/map-options';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorService } from '../../../components/sync-error/sync-error.service';
import { DEFAULT_MODULES, ModuleEntry, asDefault } from '../../../shell/session/default-modules';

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
  private readonly syncErrorService = inject(SyncErrorService);
  private readonly toastService = inject(ToastService);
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

  async setDefaultSettings(module: ModuleEntry): Promise<void> {
    await this.change(asDefault(module));
  }

  async setDefaultMapApp(defaultMapApp: number): Promise<void> {
    await this.change({ defaultMapSettings: { defaultMapApp, isAlways: false } });
  }

  async setTimeSettings(isTime24: boolean): Promise<void> {
    await this.change({ isTime24 });
    this.eventService.publish('EVENT_TIME_FORMAT_UPDATE');
  }

  openErrorScreen(): Promise<void> {
    return this.syncErrorService.open();
  }

  private async change(fields: Partial<User>): Promise<void> {
    this.user = { ...this.user, ...fields };
    try {
      await this.userService.update(fields);
    } catch (failure) {
      // If a setting can't be stored, the page shows the stored one again. Otherwise the new choice would seem kept
      // until the next start.
      await this.loadUser();
      this.eventService.publish('EVENT_APP_REFRESH_USER');
      await this.toastService.presentToast(failureText(failure), ToastOptions.untilClosed());
      throw failure;
    }
  }
}
