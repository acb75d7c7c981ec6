import { model, text } from '../../base/store/model';

export class Address extends model({
  address: text('Address'),
  city: text('City'),
  state: text('State'),
  otherState: text('State'),
  postalCode: text('PostalCode'),
  country: text('Country'),
}) {
  getFullAddress(): string {
    const state = this.state === 'Other' ? this.otherState : this.state;
    return [this.address, this.city, state, this.postalCode, this.address && this.country].filter(Boolean).join(', ');
  }
}
