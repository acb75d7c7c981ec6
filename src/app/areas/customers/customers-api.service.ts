import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Contract } from './contract';
import { Customer } from './customer';

/** What the server's search finds: a customer, or a contract of one. */
export interface FoundCustomer {
  /** The server's id of what was found: the contract or the customer. */
  id: number;
  customerID?: number;
  customerFullName: string;
  isCompany: boolean;
  isCustomer?: boolean;
}

/** Customers as the server knows them at the moment. Nothing of this is stored. */
@Injectable({ providedIn: 'root' })
export class CustomersAPIService {
  private readonly api = inject(APIService);
  private readonly commonService = inject(CommonService);
  private readonly userService = inject(UserService);

  /** Gives a page of 20 results. Pages count from 1. */
  async downloadCustomerList(searchText: string, page: number, companyId: number): Promise<FoundCustomer[]> {
    const module = await this.userService.getCurrentModuleName();
    const search = encodeURIComponent(searchText);
    return this.api.get(`companies/${companyId}/searchCustomers/?search=${search}&loadPage=${page}&module=${module}`);
  }

  async downloadCustomer(found: FoundCustomer, companyId: number): Promise<Customer | null> {
    const customer = await this.downloadCustomerInfo(companyId, found.customerID || found.id, found.isCompany);
    const isContract = found.isCustomer === false && (await this.commonService.isMobileAPIVersionGTE('12.0'));
    if (customer && isContract) customer.contractId = found.id;
    return customer;
  }

  /** Gives null if the server doesn't send the customer. */
  async downloadCustomerInfo(companyId: number, customerId: number, isCompany: boolean): Promise<Customer | null> {
    const module = await this.userService.getCurrentModuleName();
    const customer = `${isCompany ? 'companies' : 'individuals'}/${encodeURIComponent(customerId)}`;
    const route = `companies/${companyId}/customers/${customer}?module=${module}`;
    const record = await this.api.get<ServerRecord | null>(route).catch(() => null);
    return record && fromServer(Customer, record);
  }

  async downloadCustomerContracts(
    companyId: number,
    customerId: number,
    isCompany: boolean,
  ): Promise<Contract[] | null> {
    return (await this.downloadCustomerInfo(companyId, customerId, isCompany))?.contracts ?? null;
  }
}
