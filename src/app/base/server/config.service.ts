import { Injectable, inject } from '@angular/core';
import { KeptObjectService } from '../store/kept-object.service';
import { ServerRecord } from '../store/server-record';
import { CompanySharing, Config, ConfigSettings, SupportedCountries } from './config';
import { UserService } from './user.service';

/** The tenant's settings, and what its companies share. */
@Injectable({ providedIn: 'root' })
export class ConfigService extends KeptObjectService<Config> {
  readonly DB_KEY = 'Config';

  private readonly userService = inject(UserService);

  createObject(record: ServerRecord): Config {
    return record as Config;
  }

  create(): Config {
    return {
      languages: {},
      settings: { company: { isMultiCompany: false }, incTax: false },
      forms: [],
      timeSheetSettings: {},
      salesforceID: '',
    };
  }

  async getSettings(): Promise<ConfigSettings | undefined> {
    return (await this.getIfReadable())?.settings;
  }

  async getTarvexVersion(): Promise<string | undefined> {
    return (await this.getIfReadable())?.tarvexVersion;
  }

  /** 1 if the server has at least this version, else -1. */
  async compareVersionTarVEX(version: string): Promise<1 | -1> {
    return this.userService.compareVersion(version, await this.getTarvexVersion());
  }

  async isMultiCompany(): Promise<boolean | undefined> {
    return (await this.getSettings())?.company.isMultiCompany;
  }

  isSharedDefaults(): Promise<boolean | undefined> {
    return this.isShared('sharedDefaults');
  }

  isSharedSetup(): Promise<boolean | undefined> {
    return this.isShared('sharedSetup');
  }

  isSharedCustomers(): Promise<boolean | undefined> {
    return this.isShared('sharedCustomers');
  }

  isSharedCatalog(): Promise<boolean | undefined> {
    return this.isShared('sharedCatalog');
  }

  isSharedInventory(): Promise<boolean | undefined> {
    return this.isShared('sharedInventory');
  }

  /** Whether the companies share something. A single company counts as sharing everything. */
  private async isShared(kind: keyof CompanySharing): Promise<boolean | undefined> {
    const settings = await this.getSettings();
    return settings && (!settings.company.isMultiCompany || settings.company[kind]);
  }

  async getTodayRunSheetShows(): Promise<number | null> {
    const shows = (await this.getIfReadable())?.timeSheetSettings.todayRunSheetShows;
    return shows === undefined ? 1 : shows;
  }

  async isIncludeDueJobsQuotes(): Promise<boolean> {
    return !!(await this.getTodayRunSheetShows());
  }

  async getIsArchievedInvoicedOn(): Promise<boolean> {
    return (await this.getIfReadable())?.timeSheetSettings.isArchievedInvoicedOn ?? false;
  }

  async getCountry(): Promise<string | undefined> {
    return (await this.getSettings())?.country;
  }

  async isUSBuild(): Promise<boolean> {
    return (await this.getCountry()) === 'United States';
  }

  async isUKBuild(): Promise<boolean> {
    return (await this.getCountry()) === 'United Kingdom';
  }

  async getIncTax(): Promise<boolean | undefined> {
    return (await this.getSettings())?.incTax;
  }

  async getSalesforceID(): Promise<string | undefined> {
    return (await this.getIfReadable())?.salesforceID;
  }

  async getLanguages(): Promise<{ id: string; name: string }[]> {
    return toPairs((await this.getOrFail()).languages);
  }

  async getStates(): Promise<{ id: string; name: string }[]> {
    return toPairs((await this.getOrFail()).settings.states);
  }

  async getSupportedCountries(): Promise<SupportedCountries | undefined> {
    return (await this.getOrFail()).settings.supportedCountries;
  }

  async getForms(): Promise<ServerRecord[]> {
    return (await this.getOrFail()).forms;
  }

  async getIsMultipleComapniesAssigned(): Promise<boolean> {
    if (!(await this.isMultiCompany())) return false;
    return (await this.userService.getCompanies()).assignedCompanies.length > 1;
  }

  private async getOrFail(): Promise<Config> {
    const config = await this.get();
    if (!config) throw 'There are no company settings yet';
    return config;
  }
}

const toPairs = (names: Record<string, string> = {}) => Object.entries(names).map(([id, name]) => ({ id, name }));
