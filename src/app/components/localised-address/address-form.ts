import { FormControl, FormGroup, Validators } from '@angular/forms';
import { Address } from '../../areas/customers/address';
import { translatable } from '../../base/basics/translatable';
import { SupportedCountries } from '../../base/server/config';

/** How a country writes addresses. */
export interface AddressFormat {
  suburb: string;
  /** States are picked from the tenant's list, counties typed. Some countries have neither. */
  state: 'State' | 'County' | null;
  postcode: string;
  postcodePattern: RegExp;
  postcodeError: string;
}

const AUSTRALIA: AddressFormat = {
  suburb: translatable('Suburb'),
  state: 'State',
  postcode: translatable('Postcode'),
  postcodePattern: /^[0-9]+$/,
  postcodeError: translatable('Postcode must consist of numbers only'),
};

const FORMATS: Partial<Record<keyof SupportedCountries, AddressFormat>> = {
  newZealand: { ...AUSTRALIA, state: null },
  unitedKingdom: {
    suburb: translatable('Town'),
    state: 'County',
    postcode: translatable('Postcode'),
    postcodePattern: /^[A-Za-z0-9]+$/,
    postcodeError: translatable('Postcode must consist of numbers and letters only.'),
  },
  unitedStates: {
    ...AUSTRALIA,
    suburb: translatable('City'),
    postcode: translatable('Zip code'),
    postcodeError: translatable('Zip code needs to be numbers only.'),
  },
};

/** The address format of a country. Countries without one of their own use that of Australia. */
export function addressFormat(country: string, countries: SupportedCountries = {}): AddressFormat {
  const keys = Object.keys(FORMATS) as (keyof SupportedCountries)[];
  const key = keys.find(name => country && countries[name] === country);
  return (key && FORMATS[key]) ?? AUSTRALIA;
}

/** A form with the same fields for every country. Fields that a country doesn't use stay empty. */
export const createAddressForm = (country: string, { postcodePattern }: AddressFormat) =>
  new FormGroup({
    streetAddress: new FormControl('', { nonNullable: true }),
    suburb: new FormControl('', { nonNullable: true }),
    state: new FormControl('', { nonNullable: true }),
    otherState: new FormControl('', { nonNullable: true }),
    postcode: new FormControl('', { nonNullable: true, validators: [Validators.pattern(postcodePattern)] }),
    country: new FormControl(country, { nonNullable: true }),
  });

export type AddressForm = ReturnType<typeof createAddressForm>;

/** The address that the form holds. Empty without a form. */
export function addressOf(form?: AddressForm): Address {
  const {
    streetAddress = '',
    suburb = '',
    state = '',
    otherState = '',
    postcode = '',
    country = '',
  } = form?.value ?? {};
  const fields = { address: streetAddress, city: suburb, state, otherState, postalCode: postcode, country };
  return Object.assign(new Address(), fields);
}
