import { Injectable, inject } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { DEFAULT_MODULES, ModuleEntry } from './default-modules';

export interface MenuEntry {
  /** The text of the menu entry, as a translation key. */
  title: string;
  /** The address of the page, without the leading slash. */
  component: string;
  icon: string;
}

const NOTIFICATIONS = {
  title: translatable('Notifications'),
  component: 'notifications-list-page',
  icon: 'notifications-outline',
};
const SETTINGS = { title: translatable('Settings'), component: 'Settings', icon: 'settings-outline' };
const CONTACT_SUPPORT = {
  title: translatable('Contact support'),
  component: 'ContactPage',
  icon: 'chatbubbles-outline',
};

/** The side menu: the person, the modules and the other pages. */
@Injectable({ providedIn: 'root' })
export class SideMenuService {
  private readonly userService = inject(UserService);
  private readonly logService = inject(LogService);
  private readonly menuController = inject(MenuController);

  /**
   * Whether the menu has been built. It is built when the technician opens it, or soon after the first page, so that
   * the page shows earlier.
   */
  isDrawn = false;
  userName = '';
  companyName = '';
  products: readonly ModuleEntry[] = [];
  menuNavItems: MenuEntry[] = [];

  private lastBuild = 0;

  /** Builds the menu anew for the stored user. When several builds overlap, the latest one counts. */
  async setMenuItems(): Promise<void> {
    const build = ++this.lastBuild;
    const user = await this.getUser();
    if (build !== this.lastBuild) return;

    this.userName = user?.name ?? '';
    this.companyName = user ? this.userService.getCompanyName(user) : '';
    this.products = user ? DEFAULT_MODULES : [];
    const hasNotifications = this.userService.compareVersion('3.0', user?.mobileAPIVersion) > 0;
    this.menuNavItems = [...(hasNotifications ? [NOTIFICATIONS] : []), SETTINGS, CONTACT_SUPPORT];
  }

  /** Waits for a menu that is still opening, because Ionic wouldn't close it then. A quick thumb taps that early. */
  async close(): Promise<void> {
    const menu = await this.menuController.get();
    if (!menu) return;
    const opened = new Promise(resolve => menu.addEventListener('ionDidOpen', resolve, { once: true }));
    if ((await this.menuController.isAnimating()) && !(await menu.isOpen())) await opened;
    await menu.close();
  }

  /** Null after a logout: the user record that stays on the device then only fills in the login form. */
  private async getUser(): Promise<User | null> {
    try {
      const user = await this.userService.get();
      return user?.employeeId ? user : null;
    } catch (error) {
      this.logService.err('setMenuItems() user.get failed.', error);
      return null;
    }
  }
}
