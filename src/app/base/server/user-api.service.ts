import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { EventService } from '../basics/event.service';
import { ToastOptions, ToastService } from '../basics/toast.service';
import { capitalize } from '../store/capitalize';
import { flagOf } from '../store/fields';
import { ServerRecord } from '../store/server-record';
import { APIService } from './api.service';
import { StandardResponse } from './standard-response';
import { Company, User } from './user';
import { UserService } from './user.service';

@Injectable({ providedIn: 'root' })
export class UserAPIService {
  private readonly api = inject(APIService);
  private readonly eventService = inject(EventService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  async getCurrentUser(): Promise<ServerRecord> {
    const companyId = (await this.userService.getDefaultCompanyID()) ?? 0;
    const user = await this.api.get<ServerRecord | null>(
      `companies/${companyId}/currentUser/?module=CM&appVersion=${UserService.appVersion}`,
    );
    if (!user) throw this.failure();
    return user;
  }

  /** Updates the stored user with the server's record, which is requested if it isn't passed. `_user` is not used. */
  async updateCurrentUser(_user?: User | null, server?: ServerRecord): Promise<StandardResponse> {
    const languageBefore = (await this.userService.get())?.preferredLanguage;
    const user = this.userFromServer(server ?? (await this.getCurrentUser()));
    const stored = await this.userService.get();
    // The user may have chosen a language that the server didn't know yet when it answered. His choice then stays.
    if (stored && [languageBefore, stored.prevPreferredLanguage].some(other => other !== stored.preferredLanguage)) {
      delete user.preferredLanguage;
      delete user.prevPreferredLanguage;
    }
    if (user.preferredLanguage) this.eventService.publish('EVENT_TRANSLATION_CHANGE_LANGUAGE', user.preferredLanguage);
    try {
      await this.userService.update(user);
    } catch {
      throw this.failure();
    }
    this.eventService.publish('EVENT_APP_REFRESH_USER');
    return { success: true, message: '' };
  }

  private failure(): StandardResponse {
    return { success: false, message: this.translate.instant('Error occurred while updating user') };
  }

  private userFromServer(server: ServerRecord): Partial<User> {
    const { DefaultCompany, StorageDevice } = server;
    return {
      employeeId: server['Id'] || 0,
      name: server['Name'] || '',
      defaultCompany: DefaultCompany ? this.updateCompaniesInfo([DefaultCompany])[0] : {},
      assignedCompanies: this.updateCompaniesInfo(server['AssignedCompanies']),
      preferredLanguage: server['PreferredLanguage'] || '',
      prevPreferredLanguage: server['PreferredLanguage'] || '',
      email: server['Email'] || '',
      phone: server['Phone'] || '',
      mobile: server['Mobile'] || '',
      position: server['Position'] || '',
      isSalesPerson: flagOf(server['IsSalesperson']) || false,
      storageDevice: StorageDevice ? { id: StorageDevice.Id, name: StorageDevice.Name } : {},
      clockOnOff: server['ClockOnOff'] || {},
      assignedCostCenters: server['AssignedCostCentreIDs'] || [],
      mobileAPIVersion: server['MobileAPIVersion'] || '',
      expiringLicences: server['ExpiringLicences'] || [],
      lowStockLevels: server['LowStockLevels'] || [],
      securityGroupID: server['SecurityGroupID'] || '',
    };
  }

  /** A field that the server leaves out takes its default; one that it sends empty stays as it came. */
  updateCompaniesInfo(servers?: ServerRecord[] | null): Company[] {
    return (servers ?? []).map(server => {
      const sent = Object.keys(NEW_COMPANY).map(field => [field, server[capitalize(field)]]);
      return { ...NEW_COMPANY, ...Object.fromEntries(sent.filter(([, value]) => value !== undefined)) };
    });
  }

  /** Tells the server the language that the user has chosen; false when it didn't take it. */
  async sendLanguage(): Promise<boolean> {
    const user = await this.getUserForLanguage();
    if (!user || user.preferredLanguage === user.prevPreferredLanguage) return true;

    const { defaultCompany, employeeId, preferredLanguage } = user;
    const { logouts } = this.userService;
    try {
      const { status } = await this.api.patch(
        `companies/${defaultCompany.id ?? 0}/employees/${employeeId}`,
        { UserProfile: { PreferredLanguage: preferredLanguage } },
        { skipOfflineAlert: true, returnFullResponse: true },
      );
      if (status !== 204) return false;
    } catch {
      // The language is sent again with the next refresh.
      return true;
    }
    if (this.userService.logouts === logouts)
      await this.userService.update({ prevPreferredLanguage: preferredLanguage });
    return true;
  }

  private async getUserForLanguage(): Promise<User | null> {
    try {
      return await this.userService.get();
    } catch {
      const text = this.translate.instant(
        'There was an error syncing your preferred language. Please try again later.',
      );
      await this.toast.presentToast(text, ToastOptions.untilClosed());
      throw false;
    }
  }
}

const NEW_COMPANY: Company = {
  id: 0,
  name: '',
  multiCompanyLabel: '',
  currency: '',
  currencySymbol: '',
  country: '',
  address: '',
  email: '',
  fax: '',
  licence: '',
  mailAddress: '',
  phone: '',
  website: '',
  serviceDefaultCostCentreId: 0,
  companyLogo: '',
};
