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
  /** The app version of the stored user, for code that can't wait until the user is read. */
  static appVersion = '';
  /** The module named in messages about projects and cost centres. */
  static moduleName = '';
  /** The company to which attachments belong if they name none. */
  static companyID = 0;

  readonly DB_KEY = 'User';

  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly translate = inject(TranslateService);

  isServiceModule = false;
  /** Whether the next refresh was started by the app, not by the technician. */
  isAutomaticBackgroundRequest = false;
  /**
   * How many sessions have ended since the app started. An answer to a request of an earlier session must not be used
   * in the next one.
   */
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

  /**
   * Ends the session before somebody logs in. Until it is known who that is, nothing that waits here is sent: it may be
   * somebody else's.
   */
  async endSession(): Promise<void> {
    this.logouts++;
    await this.lastRefreshDateService.delete();
    await this.update({ employeeId: 0 });
  }

  /** Called at a logout. Deletes what is personal, and keeps what the next login on this device needs. */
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

  /** Without an id, the default company. */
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
    return !!(await this.getEmployeeId()) && !!(await this.lastRefreshDateService.getLastRefreshDate());
  }

  getDomain({ loginDetails }: User): string {
    return loginDetails.defaultDomain || loginDetails.login.userDefinedDomain;
  }

  /** The tenant's host name, empty until a build identifier is known. */
  getBuildURL(user: User): string {
    const { buildIdentifier } = user.loginDetails.login;
    return buildIdentifier && buildIdentifier + this.getDomain(user);
  }

  /** The value of `dataOwner` for an employee of a tenant. */
  getDataOwner(employeeId: number, tenant: string): string {
    return `${employeeId}@${tenant.toLowerCase()}`;
  }

  getPhone({ mobile, phone }: User): string {
    return mobile || phone;
  }

  getCompanyName({ defaultCompany }: User): string {
    return defaultCompany.multiCompanyLabel || defaultCompany.name || '';
  }

  /** The module that a request names. In Service it is always Service, whatever module the data belongs to. */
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

  /** Stores the module that is open. Nothing is written if it is the stored one already, as it mostly is. */
  setCurrentModule(currentModule: ModuleCode): Promise<void> {
    return this.change(stored => (stored.currentModule === currentModule ? undefined : { currentModule }));
  }

  /** Notes which module is opened. If that can't be stored, as on a full phone, the module opens all the same. */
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

  /** 1 if the dotted version `actual` is at least `required`, else -1. Parts that `actual` lacks are not compared. */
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

  /** Stores the user without the typed password, which only the login page has. */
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
