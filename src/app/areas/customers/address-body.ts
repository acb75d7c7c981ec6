import { Address, stateOf } from './address';

export const addressBody = (details: Address) => ({
  Address: details.address,
  City: details.city,
  State: stateOf(details),
  PostalCode: details.postalCode,
  Country: details.country,
});
