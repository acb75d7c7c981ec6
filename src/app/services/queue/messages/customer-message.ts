import { Customer } from '../../customers/customer';
import { PostMessage } from '../api-message';
import { entityOf } from '../message-entity';

export class CustomerEntity extends entityOf('customer', Customer) {
  override getURL(): string {
    const { isCompany, moduleName } = this.entityObj;
    return `/customers/${isCompany ? 'companies' : 'individuals'}/?module=${moduleName}`;
  }
}

export class CustomerPostMessage extends PostMessage(CustomerEntity) {}
