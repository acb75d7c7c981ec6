import { Address } from './address';

export const addressBody = ({ address, city, state, postalCode, country }: Address) => ({
  Address: address,
  City: city,
  State: state,
  PostalCode: postalCode,
  Country: country,
});
