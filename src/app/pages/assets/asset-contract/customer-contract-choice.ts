import { Injectable, inject } from '@angular/core';
import { EditedAsset } from '../../../areas/assets/asset.service';
import { Contract } from '../../../areas/customers/contract';
import { CustomersAPIService } from '../../../areas/customers/customers-api.service';
import { ContractChoice } from './contract-choice';

/** Offers the contracts of the customer, to whom they belong before mobile API 19.0. */
@Injectable()
export class CustomerContractChoice extends ContractChoice {
  private readonly customersAPIService = inject(CustomersAPIService);

  protected readonly offersEnded = false;

  protected download(): Promise<Contract[] | null> {
    const { companyId, customerId, isCustomerCompany } = this.projectInfo;
    return this.customersAPIService.downloadCustomerContracts(companyId ?? 0, Number(customerId), !!isCustomerCompany);
  }

  protected async getProjectAssets(): Promise<EditedAsset[]> {
    return this.projectInfo.getProjectAssets();
  }
}
