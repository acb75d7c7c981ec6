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
    return [this.address, this.city, stateOf(this), this.postalCode, this.address && this.country]
      .filter(Boolean)
      .join(', ');
  }
}

/** The state of an address. After the choice "Other", it is the one that was typed. */
export const stateOf = ({ state, otherState }: Address): string => (state && state !== 'Other' ? state : otherState);
