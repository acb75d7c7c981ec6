import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { EventService } from '../../base/basics/event.service';
import { injectLater } from '../../base/basics/inject-lazily';
import { LanguageService } from '../../base/basics/language.service';
import { linkAddress } from '../../base/basics/link-address';
import { LogService } from '../../base/basics/log.service';
import { BrowserPluginService } from '../../base/device/browser-plugin.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { AppUserService } from './app-user.service';
import { LogoutService } from './logout.service';
import { SideMenuService } from './side-menu.service';

/** Answers the events that concern the whole app. */
@Injectable({ providedIn: 'root' })
export class AppEventsService {
  private readonly eventService = inject(EventService);
  private readonly browser = inject(BrowserPluginService);
  private readonly languageService = inject(LanguageService);
  private readonly sideMenuService = inject(SideMenuService);
  private readonly appUserService = inject(AppUserService);
  private readonly messageIntake = inject(ApiMessageIntakeService);
  private readonly logoutService = inject(LogoutService);
  private readonly logService = inject(LogService);
  private readonly tableDownloads = injectLater(() =>
    import('../download/table-downloads.service').then(m => m.TableDownloadsService),
  );

  subscribe(): void {
    // Listens in the capture phase, because an element on the page may stop the click from reaching the document.
    document.addEventListener('click', event => this.openLink(event), { capture: true });
    const { events } = this.eventService;
    events.EVENT_BROWSER_LAUNCH.subscribe(url => this.launch(url));
    events.EVENT_TRANSLATION_CHANGE_LANGUAGE.subscribe(language => {
      void this.languageService.use(language);
      void this.sideMenuService.setMenuItems();
    });
    events.EVENT_APP_REFRESH_USER.subscribe(() => this.appUserService.setUser());
    events.EVENT_API_CREATE_MESSAGE.subscribe(configurations => {
      this.logService.log('EVENT_API_CREATE_MESSAGE event fired. ');
      if (!configurations) return;
      this.messageIntake
        .updateAndProcessApiMessageConfs(configurations)
        .catch(error => this.logService.err('A change could not be queued.', error));
    });
    events.UPDATE_STOCK.subscribe(() => {
      this.tableDownloads()
        .then(tables => tables.downloadStockItems(false))
        .catch(error => this.logService.err('The stock was not downloaded.', error));
    });
    events.EVENT_LOGOUT.subscribe(({ message }) => {
      this.logoutService.logout(message).catch(error => this.logService.err('The logout broke off.', error));
    });
  }

  /**
   * Opens a link in the browser. The web view itself would follow it and leave the app, with all that was just typed.
   * Only notes have links.
   */
  private openLink(event: Event): void {
    const link = (event.target as Element).closest<HTMLAnchorElement>('a[href]');
    if (!link || link.isContentEditable) return;
    const address = linkAddress(link.getAttribute('href')!);
    // The system itself opens phone numbers and e-mail addresses.
    if (address && !/^https?:/i.test(address)) return;
    event.preventDefault();
    if (address) void this.launch(address);
  }

  async launch(url: string): Promise<void> {
    try {
      await firstValueFrom(this.browser.open$(url));
    } catch (error) {
      this.logService.log('launch() browser.open$ failed.', error);
    }
  }
}
