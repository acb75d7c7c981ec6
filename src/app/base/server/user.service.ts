import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { environment } from '../../../environments/environment';
import { translatable } from '../basics/translatable';
import { KeptObjectService } from '../store/kept-object.service';
import { ServerRecord } from '../store/server-record';
import { LastRefreshDateService } from './last-refresh-date.service';
import { storeFailure } from './standard-response';
import { Companies, Company, DefaultModule, ModuleCode, User } from './user';

/** Who uses this device, for which tenant, and what he has set: one record, which outlives a logout. */
@Injectable({ providedIn: 'root' })
export class UserService extends KeptObjectService<User> {
  /** The app version of the stored user, for those who can't wait for a read. */
  static appVersion = '';
  /** The module that messages about projects and cost centres name. */
  static moduleName = '';
  /** The company of attachments that name none. */
  static companyID = 0;

  readonly DB_KEY = 'User';

  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly translate = inject(TranslateService);

  isServiceModule = false;
  /** The next refresh was started by the app, not by the technician. */
  isAutomaticBackgroundRequest = false;
  /** How often a session has ended: what was asked for before is no answer for whoever comes after it. */
  logouts = 0;

  createObject(record: ServerRecord): User {
    return record as User;
  }

  /** A new record, not stored. */
  create(): User {
    return {
      loginDetails: {
        defaultDomain: environment.DOMAIN_SUFFIXES[0],
        login: { userDefinedDomain: '', username: '', password: '', buildIdentifier: '' },
      },
      employeeId: 0,
      name: '',
      defaultCompany: {},
      assignedCompanies: [],
      preferredLanguage: '',
      prevPreferredLanguage: '',
      email: '',
      phone: '',
      mobile: '',
      position: '',
      downloadImages: true,
      prevDownloadImages: true,
    };
  }

  /** Until it is known whose the next tokens are. What waits here may be somebody else's, and must not go out with them. */
  async endSession(): Promise<void> {
    this.logouts++;
    await this.lastRefreshDateService.delete();
    await this.update({ employeeId: 0 });
  }

  /** At a logout: what is personal goes, what the next login on this device reuses stays. */
  clearData(): Promise<void> {
    this.logouts++;
    return this.change(({ preferredLanguage }) => ({
      employeeId: 0,
      name: '',
      defaultCompany: {},
      assignedCompanies: [],
      email: '',
      phone: '',
      mobile: '',
      position: '',
      prevPreferredLanguage: preferredLanguage,
      defaultMapSettings: { defaultMapApp: 0, isAlways: false },
      filtersApplied: false,
      projectFilters: {},
      currentModule: '',
    }));
  }

  async getEmployeeId(): Promise<number | undefined> {
    return (await this.get())?.employeeId;
  }

  async getUserName(): Promise<string | undefined> {
    return (await this.get())?.name;
  }

  async getDefaultCompanyID(): Promise<number | undefined> {
    return (await this.get())?.defaultCompany.id;
  }

  async getCompanies(): Promise<Companies> {
    const { defaultCompany, assignedCompanies } = (await this.get()) ?? this.create();
    return { defaultCompany, assignedCompanies };
  }

  /** The default company without an id. */
  async getCompany(companyId?: number | null): Promise<Partial<Company> | undefined> {
    const { defaultCompany, assignedCompanies } = await this.getCompanies();
    if (!companyId || companyId === defaultCompany.id) return defaultCompany;
    return assignedCompanies.find(({ id }) => id === companyId);
  }

  async getDefaultCostCentre(companyId?: number): Promise<number | undefined> {
    const company = await this.getCompany(companyId);
    if (!company) throw `Company ${companyId} is not assigned to the user`;
    return company.serviceDefaultCostCentreId;
  }

  async getCompanyNameById(companyId: number): Promise<string | undefined> {
    const company = await this.getAssignedCompany(companyId);
    return company && (company.name || '');
  }

  async getCompanyLogo(companyId: number): Promise<string | undefined> {
    const company = await this.getAssignedCompany(companyId);
    return company && (company.companyLogo || '');
  }

  private async getAssignedCompany(companyId: number): Promise<Company | undefined> {
    return (await this.getCompanies()).assignedCompanies.find(({ id }) => id === companyId);
  }

  async getCurrency(): Promise<string | undefined> {
    return (await this.getOrFail('Unable to find the user')).defaultCompany.currency;
  }

  async getCurrencySymbol(companyId?: number | null): Promise<string | undefined> {
    const company = (await this.getCompany(companyId)) ?? (await this.getCompanies()).defaultCompany;
    return company.currencySymbol;
  }

  async getAppVersion(): Promise<string | undefined> {
    return (await this.getOrFail('')).appVersion;
  }

  async getMobileAPIVersion(): Promise<string | undefined> {
    return (await this.getOrFail('')).mobileAPIVersion;
  }

  private async getOrFail(text: string): Promise<User> {
    const user = await this.get();
    if (!user) throw text;
    return user;
  }

  async getDownloadImages(): Promise<Pick<User, 'downloadImages' | 'prevDownloadImages'>> {
    const { downloadImages, prevDownloadImages } = (await this.get()) ?? this.create();
    return { downloadImages, prevDownloadImages };
  }

  async getDefaultSettings(): Promise<Pick<User, 'isDefaultTimesheet' | 'isDefaultSales' | 'isDefaultService'>> {
    const { isDefaultTimesheet, isDefaultSales, isDefaultService } = (await this.get()) ?? this.create();
    return { isDefaultTimesheet, isDefaultSales, isDefaultService };
  }

  async getDefaultMapSettings(): Promise<User['defaultMapSettings']> {
    return (await this.get())?.defaultMapSettings;
  }

  async getUserLastRefreshedDate(): Promise<string | undefined> {
    return (await this.get())?.lastRefreshDate;
  }

  async getSecurityGroupID(): Promise<User['securityGroupID']> {
    return (await this.get())?.securityGroupID;
  }

  async getStorageDevice(): Promise<User['storageDevice']> {
    return (await this.get())?.storageDevice;
  }

  async getTimeFormat(): Promise<'HH:mm' | 'hh:mm a'> {
    return (await this.get())?.isTime24 ? 'HH:mm' : 'hh:mm a';
  }

  async getHourCycle(): Promise<'h23' | 'h12'> {
    return (await this.get())?.isTime24 ? 'h23' : 'h12';
  }

  /** Whether somebody has logged in and downloaded a module. */
  async isLoggedIn(): Promise<boolean> {
    return !!(await this.lastRefreshDateService.getLastRefreshDate());
  }

  getDomain({ loginDetails }: User): string {
    return loginDetails.defaultDomain || loginDetails.login.userDefinedDomain;
  }

  /** The tenant's host name, empty until a build identifier is known. */
  getBuildURL(user: User): string {
    const { buildIdentifier } = user.loginDetails.login;
    return buildIdentifier && buildIdentifier + this.getDomain(user);
  }

  /** The `dataOwner` that an employee of a tenant is. */
  getDataOwner(employeeId: number, tenant: string): string {
    return `${employeeId}@${tenant.toLowerCase()}`;
  }

  getPhone({ mobile, phone }: User): string {
    return mobile || phone;
  }

  getCompanyName({ defaultCompany }: User): string {
    return defaultCompany.multiCompanyLabel || defaultCompany.name || '';
  }

  /** The code for a request: Service asks under its own, whatever module the data belongs to. */
  async getCurrentModule<Code extends string>(code: Code): Promise<Code | 'SE'> {
    const user = await this.get();
    return user?.currentModule === 'SE' || (!user?.currentModule && user?.isDefaultService) ? 'SE' : code;
  }

  async getCurrentModuleName(): Promise<ModuleCode | undefined> {
    const user = await this.get();
    if (!user) return undefined;
    if (user.currentModule) return user.currentModule;
    if (user.isDefaultService) return 'SE';
    if (user.isDefaultTimesheet) return 'TS';
    return user.isDefaultStock ? 'ST' : 'SA';
  }

  async getDefaultModule(): Promise<DefaultModule | ''> {
    const user = await this.get();
    if (user?.isDefaultSales) return 'defaultSales';
    if (user?.isDefaultService) return 'defaultService';
    if (user?.isDefaultTimesheet) return 'defaultTimesheet';
    return user?.isDefaultStock ? 'defaultStock' : '';
  }

  /** Mostly it is the one that was open last. */
  setCurrentModule(currentModule: ModuleCode): Promise<void> {
    return this.change(stored => (stored.currentModule === currentModule ? undefined : { currentModule }));
  }

  /** The module opens even where that can't be written, as on a full phone. */
  async enterModule(currentModule: ModuleCode): Promise<void> {
    try {
      await this.setCurrentModule(currentModule);
    } catch (error) {
      this.logService.err('setCurrentModule() failed.', error);
    }
    await this.onCurrentModuleChange();
  }

  async onCurrentModuleChange(): Promise<void> {
    this.isServiceModule = (await this.getCurrentModuleName()) === 'SE';
  }

  async setModuleInfo(isQuoteInService: boolean): Promise<void> {
    UserService.moduleName = isQuoteInService ? 'QS' : ((await this.getCurrentModuleName()) ?? '');
  }

  setCompanyID(companyId: number): void {
    UserService.companyID = companyId;
  }

  /** 1 when the dotted version `actual` is at least `required`, else -1. A part that `actual` lacks decides nothing. */
  compareVersion(required: string, actual: string | undefined): 1 | -1 {
    if (!actual) return -1;
    const actualParts = actual.split('.').map(part => parseInt(part, 10));
    for (const [index, part] of required.split('.').entries()) {
      if (parseInt(part, 10) > actualParts[index]) return -1;
      if (parseInt(part, 10) < actualParts[index]) return 1;
    }
    return 1;
  }

  /** The alert of a company without a cost centre that a project could use. */
  getNoDefaultCCConfig(): { title: string; message: string } {
    return {
      title: this.translate.instant('There is no available cost centre.'),
      message: this.translate.instant(
        'There are no available cost centres in tarVEX. Please rectify and perform a pull down refresh to continue.',
      ),
    };
  }

  protected override async read(): Promise<User | null> {
    try {
      const user = await super.read();
      if (user) UserService.appVersion = user.appVersion ?? '';
      return user;
    } catch (error) {
      this.logService.err('UserService loadData() ', error);
      throw this.failure(translatable('Error retrieving user info from DB'), error);
    }
  }

  /** The typed password stays with the login page. */
  protected override async write(user: User): Promise<void> {
    const { loginDetails } = user;
    try {
      await super.write({
        ...user,
        loginDetails: { ...loginDetails, login: { ...loginDetails.login, password: '' } },
      });
    } catch (error) {
      throw this.failure(translatable('Error storing user info from DB'), error);
    }
  }

  override async delete(): Promise<void> {
    try {
      await super.delete();
    } catch (error) {
      throw this.failure(translatable('Error deleting user info from DB'), error);
    }
  }

  private failure(text: string, error: unknown) {
    return storeFailure(this.translate.instant(text), error);
  }
}
