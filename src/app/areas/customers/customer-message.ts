import { PostMessage } from '../../base/queue/api-message';
import { ifSet } from '../../base/queue/if-set';
import { entityOf } from '../../base/queue/message-entity';
import { addressBody } from './address-body';
import { Customer } from './customer';

class CustomerEntity extends entityOf('customer', Customer) {
  override getURL(): string {
    const { isCompany, moduleName } = this.entityObj;
    return `/customers/${isCompany ? 'companies' : 'individuals'}/?module=${moduleName}`;
  }
}

export class CustomerPostMessage extends PostMessage(CustomerEntity) {
  override bodyOf(customer: Customer): object {
    const { isCompany, companyName, givenName, familyName, mobile, phone, altPhone, email } = customer;
    return {
      ...(isCompany
        ? { CompanyName: companyName }
        : { GivenName: givenName, FamilyName: familyName, ...ifSet({ Mobile: mobile }) }),
      ...ifSet({ Phone: phone, AltPhone: altPhone, Email: email }),
      Address: addressBody(customer.addressDetails),
    };
  }
}
