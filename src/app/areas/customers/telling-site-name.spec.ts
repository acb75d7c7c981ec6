import { tellingSiteName } from './telling-site-name';

it.each([
  ['says which part of the address', 'Pump room', '1 High Street, Ascot', 'Ann Lee', 'Pump room'],
  ['repeats the address', '1 High Street', '1 High Street, Ascot', 'Ann Lee', ''],
  ['repeats the customer', 'Ann Lee', '1 High Street, Ascot', 'Ann Lee', ''],
  ['has no address below it', 'Pump room', null, undefined, 'Pump room'],
  ['is missing', null, '1 High Street, Ascot', undefined, ''],
])('shows a site by its name unless that says nothing: one that %s', (_, name, address, customer, shown) =>
  expect(tellingSiteName(name, address, customer)).toBe(shown),
);
