import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { LogService } from '../../base/basics/log.service';
import { formatMoney, PricedValue } from '../../base/basics/money';
import { ConfigService } from '../../base/server/config.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { TaxCodeService } from './tax-code.service';
import { Taxes } from './taxes';

interface MoneyOptions {
  /** The discount in percent. */
  discount?: number;
  /** The company whose currency applies. */
  companyId?: number | null;
  /** Text behind the amount, such as " / hr". */
  priceLabel?: string;
  showTaxLabel?: boolean;
}

/** Money as the user's company shows it. */
@Injectable({ providedIn: 'root' })
export class NumbersService {
  private readonly translate = inject(TranslateService);
  private readonly configService = inject(ConfigService);
  private readonly userService = inject(UserService);
  private readonly taxCodeService = inject(TaxCodeService);
  private readonly logService = inject(LogService);

  defaultCurrency = 'AUD';
  countryCurrencies: { id: number; currency: string }[] = [];
  incTaxSetting = false;
  isUSBuild = false;

  constructor() {
    inject(Platform)
      .ready()
      .then(() => this.loadCountryCurrencies())
      .catch(error => this.logService.log('NumbersService loadCountryCurrencies() failed.', error));
  }

  async loadCountryCurrencies(): Promise<void> {
    const [incTax, isUSBuild, user] = await Promise.all([
      this.configService.getIncTax(),
      this.configService.isUSBuild(),
      this.userService.get(),
    ]);
    this.incTaxSetting = !!incTax;
    this.isUSBuild = isUSBuild;
    this.setDefaultCurrency(user);
  }

  setDefaultCurrency(user?: User | null): void {
    if (!user) return;
    this.defaultCurrency = user.defaultCompany.currency ?? '';
    this.countryCurrencies = (user.assignedCompanies ?? []).map(({ id, currency }) => ({ id, currency }));
  }

  /** A missing amount counts as 0. */
  getAmount(value: number | PricedValue | null | undefined, options: MoneyOptions = {}): number {
    const price = typeof value === 'object' ? value?.[this.isUSBuild ? 'taxExc' : 'taxInc'] : value;
    const amount = price || 0;
    return options.discount ? amount - (amount * options.discount) / 100 : amount;
  }

  getDiscountAmount(value: number | PricedValue, { discount }: MoneyOptions): number {
    return typeof discount === 'number' && discount ? (this.getAmount(value) * discount) / 100 : 0;
  }

  formatCurrency(value: number | PricedValue | null | undefined, options: MoneyOptions = {}): string {
    const amount = formatMoney(this.getAmount(value, options), this.getCurrency(options.companyId) || 'USD');
    return amount + (options.priceLabel ?? '') + (options.showTaxLabel ? ` ${this.getTaxLabel()}` : '');
  }

  getCurrency(companyId?: number | null): string {
    return this.countryCurrencies.find(({ id }) => id === companyId)?.currency ?? this.defaultCurrency;
  }

  getTaxLabel(): string {
    return this.translate.instant(this.incTaxSetting ? 'Inc Tax' : 'Ex Tax');
  }

  async getTaxes(): Promise<Taxes> {
    return new Taxes(await this.taxCodeService.get());
  }

  async getPriceTaxInc(price: number | string, taxCodeId?: number | null, isLabour = false): Promise<number> {
    return (await this.getTaxes()).add(price, taxCodeId, isLabour);
  }

  async getPriceTaxRemoved(price: number | string, taxCodeId?: number | null, isLabour = false): Promise<number> {
    return (await this.getTaxes()).remove(price, taxCodeId, isLabour);
  }
}
