import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { LabourRate } from '../prices/labour-rate';
import { LabourRatesService } from '../prices/labour-rates.service';
import { NumbersService } from '../prices/numbers.service';
import { PrebuildItemService } from '../prices/prebuild-item.service';
import { PricingTiersService } from '../prices/pricing-tiers.service';
import { Contact } from './contact';
import { Customer } from './customer';
import { CustomerContactLists } from './customer-contact-lists';
import { CustomerLabourRate } from './customer-labour-rate';
import { CustomerPricingTier } from './customer-pricing-tier';
import { CustomersService } from './customers.service';
import { QuoteContact } from './quote-contact';

/** Makes customers on the device. The server learns of them with the first project that they are for. */
@Injectable({ providedIn: 'root' })
export class NewCustomersService {
  private readonly configService = inject(ConfigService);
  private readonly customersService = inject(CustomersService);
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly labourRatesService = inject(LabourRatesService);
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly prebuildItemService = inject(PrebuildItemService);
  private readonly pricingTiersService = inject(PricingTiersService);
  private readonly userService = inject(UserService);

  /** Whether there is another company customer of that name, whatever the case of its letters. */
  async isNameTaken({ id, companyId, companyName }: Customer): Promise<boolean> {
    const isShared = await this.configService.isSharedCustomers();
    const filters = { isCompany: true, archived: false, ...(!isShared && { companyId }) };
    const name = companyName.toLowerCase();
    const customers = await this.customersService.get({ filters });
    return customers.some(customer => customer.id !== id && customer.companyName?.toLowerCase() === name);
  }

  /**
   * Stores a customer with the rates, tiers and defaults that the company gives to new ones. Another call with the same
   * object makes no second customer.
   */
  async create(customer: Customer): Promise<void> {
    const { companyId, email } = customer;
    const [labourRates, pricingTiers, costCentre, serviceFee] = await Promise.all([
      this.getLabourRates(companyId),
      this.getPricingTiers(companyId),
      this.userService.getDefaultCostCentre(companyId),
      this.prebuildItemService.getDefaultServiceFee(companyId),
    ]);
    customer.labourRates = labourRates;
    customer.pricingTiers = pricingTiers;
    customer.serviceJobCostCenterId = costCentre ?? 0;
    customer.serviceFeeID = serviceFee;
    customer.contacts = [
      Object.assign(new CustomerContactLists(), {
        quoteContacts: [Object.assign(new QuoteContact(), { tarVEXId: -1, email })],
        allContacts: [Object.assign(new Contact(), { tarVEXId: -1, email })],
      }),
    ];
    customer.updateCompanyFullName();
    // The message comes first: if only the customer were stored, work for him would be sent without him.
    await this.intake.updateAndProcessApiMessageConfs({ entityObj: customer });
    await this.customersService.updateOrInsertBulkWithTarvexId([customer]);
  }

  private async getLabourRates(companyId: number): Promise<CustomerLabourRate[]> {
    try {
      const ownerId = (await this.configService.isSharedDefaults()) ? 0 : companyId;
      const rates = await this.labourRatesService.get({ filters: { customerTemplate: true, isRemoved: false } });
      return await Promise.all(rates.filter(rate => rate.companyId === ownerId).map(rate => this.priceRate(rate)));
    } catch (error) {
      this.logService.err('A new customer gets no labour rates.', error);
      return [];
    }
  }

  private async priceRate(rate: LabourRate): Promise<CustomerLabourRate> {
    const { tarVEXId, costRate, costRateInc, markup, salesTaxCodeId, isDefault } = rate;
    const sellPrice = costRate + (costRate * markup) / 100;
    const sellPriceInc = await this.numbersService.getPriceTaxInc(sellPrice, salesTaxCodeId);
    const priced = { tarVEXId, costRate, costRateInc, markup, salesTaxCodeId, isDefault, sellPrice, sellPriceInc };
    return Object.assign(new CustomerLabourRate(), priced);
  }

  private async getPricingTiers(companyId: number): Promise<CustomerPricingTier[]> {
    try {
      const tiers = await this.pricingTiersService.getDefaultPricingTiers(companyId);
      return tiers.map(({ tarVEXId, companyId: ownerId, markup: materialMarkup }) =>
        Object.assign(new CustomerPricingTier(), {
          tarVEXId,
          companyId: ownerId,
          materialMarkup,
          usePricingDefault: true,
        }),
      );
    } catch (error) {
      this.logService.err('A new customer gets no pricing tiers.', error);
      return [];
    }
  }
}
