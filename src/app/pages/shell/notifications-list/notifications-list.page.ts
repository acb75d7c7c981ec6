import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../../base/basics/alert.service';
import { LogService } from '../../../base/basics/log.service';
import { CommonService } from '../../../base/server/common.service';
import { UserService } from '../../../base/server/user.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { LoadFailureComponent } from '../../../components/load-failure/load-failure.component';
import { MessageComponent } from '../../../components/message/message.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import {
  Notification,
  OFFICE_MESSAGE,
  ProjectModule,
  SYSTEM_MESSAGE,
  describe,
  getModules,
  getModulesOfTap,
} from '../../../shell/notifications/notification';
import { NotificationOpenerService } from '../../../shell/notifications/notification-opener.service';
import { NotificationsAPIService } from '../../../shell/notifications/notifications-api.service';
import { DEFAULT_MODULES } from '../../../shell/session/default-modules';

interface Card {
  notification: Notification;
  color: string;
  /** What the card says about a job, quote or activity. Undefined for a message. */
  about: ReturnType<typeof describe>;
  /** The text of a message as HTML. */
  message: string;
}

/** What the office has changed for the technician today, and its messages. */
@Component({
  selector: 'notifications-list',
  templateUrl: './notifications-list.page.html',
  styleUrl: './notifications-list.page.scss',
  imports: [
    AnimateDirective,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonSpinner,
    LoadFailureComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class NotificationsListPage implements OnInit {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertService = inject(AlertService);
  private readonly commonService = inject(CommonService);
  private readonly logService = inject(LogService);
  private readonly modalController = inject(ModalController);
  private readonly notificationService = inject(NotificationsAPIService);
  private readonly opener = inject(NotificationOpenerService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  protected cards: Card[] = [];
  protected isLoading = false;
  protected hasFailed = false;

  ngOnInit(): Promise<void> {
    return this.refreshNotificationsList();
  }

  /** A refresh that fails leaves the list as it is. */
  protected async refreshNotificationsList(): Promise<void> {
    this.isLoading = true;
    try {
      const notifications = await this.notificationService.downloadNotifications();
      this.cards = notifications.map(notification => this.cardOf(notification));
      this.hasFailed = false;
    } catch (error) {
      this.hasFailed = true;
      this.logService.err('The notifications could not be downloaded', error);
    } finally {
      this.isLoading = false;
    }
  }

  protected async defaultModuleNavigation(notification: Notification): Promise<void> {
    const modules = getModulesOfTap(notification, await this.userService.getDefaultModule());
    if (modules.length > 1) await this.presentActionSheet(modules, notification);
    else if (modules.length) await this.opener.open(notification, modules[0]);
  }

  protected async showOpenInOptions(notification: Notification): Promise<void> {
    const modules = getModules(notification);
    if (modules.length) await this.presentActionSheet(modules, notification);
  }

  protected async showMessage({ notification, message }: Card): Promise<void> {
    const { titleText: title, data, type } = notification;
    if (type === SYSTEM_MESSAGE)
      return this.alertService.present({
        title: this.translate.instant('Message from tarVEX'),
        message: data.message,
      });
    const window = await this.modalController.create({
      component: MessageComponent,
      componentProps: { title, message },
    });
    await window.present();
  }

  private async presentActionSheet(modules: ProjectModule[], notification: Notification): Promise<void> {
    const sheet = await this.actionSheetController.create({
      header: this.translate.instant('Open in:'),
      buttons: [
        ...modules.map(module => ({
          icon: 'arrow-forward',
          text: this.translate.instant(DEFAULT_MODULES.find(({ code }) => code === module)!.title),
          handler: () => void this.opener.open(notification, module),
        })),
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
  }

  private cardOf(notification: Notification): Card {
    const { type, data } = notification;
    const about = describe(notification);
    const isMessage = type === OFFICE_MESSAGE || type === SYSTEM_MESSAGE;
    return {
      notification,
      about,
      color: about?.opens ? 'primary' : type === OFFICE_MESSAGE ? 'medium' : 'danger',
      message: isMessage ? this.commonService.makeHtmlSafeTextWithNewLines(data.message ?? '') : '',
    };
  }
}
