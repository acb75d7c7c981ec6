import { Injectable, inject } from '@angular/core';
import { translatable } from '../../base/basics/translatable';
import { ConfigService } from '../../base/server/config.service';
import { RecordSearch } from '../../base/server/record-search';
import { containing } from '../../base/store/containing';
import { QueryOptions, Value } from '../../base/store/table-types';
import { Customer } from './customer';
import { CustomersAPIService, FoundCustomer } from './customers-api.service';
import { CustomersService } from './customers.service';

/** Finds the customer that new work is for. Provided by the page that shows the results. */
@Injectable()
export class CustomerSearch extends RecordSearch<FoundCustomer | Customer> {
  private readonly configService = inject(ConfigService);
  private readonly customersAPIService = inject(CustomersAPIService);
  private readonly customersService = inject(CustomersService);

  companyId = 0;

  /** Once the server has failed, only this device is searched. */
  private hasServerFailed = false;

  /** The whole customer behind a result, unless it can't be loaded now. */
  async getCustomer(found: FoundCustomer | Customer): Promise<Customer | undefined> {
    if (found instanceof Customer) return found;
    return this.download(this.translate.instant('Loading customer...'), () =>
      this.customersAPIService.downloadCustomer(found, this.companyId),
    );
  }

  protected override isOnServer(): boolean {
    return !this.hasServerFailed;
  }

  protected async findOnServer(term: string, page: number): Promise<FoundCustomer[]> {
    try {
      return await this.customersAPIService.downloadCustomerList(term, page, this.companyId);
    } catch (error) {
      this.hasServerFailed = true;
      throw error;
    }
  }

  protected async findStored(term: string, offSet: number, limit: number): Promise<Customer[]> {
    return this.customersService.get({ ...(await this.matching(term)), offSet, limit });
  }

  protected override async findUnsent(term: string): Promise<Customer[]> {
    return this.customersService.get(await this.matching(term.trim(), { tarVEXId: 0 }));
  }

  protected tellNone(isTyped: boolean): void {
    if (!isTyped) this.tell(translatable('No customers found'));
  }

  private async matching(term: string, filters: Record<string, Value> = {}): Promise<QueryOptions<Customer>> {
    const isShared = await this.configService.isSharedCustomers();
    return {
      filters: { ...filters, archived: false, ...(!isShared && this.companyId && { companyId: this.companyId }) },
      whereClauseCond: term ? [containing(['customerFullName'], term)] : [],
      orderBy: 'customerFullName',
    };
  }
}
