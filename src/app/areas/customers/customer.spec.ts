import { formatDate, readDate } from '../../base/basics/dates';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from './customer';

const customer = (record: ServerRecord) => fromServer(Customer, record);

it.each([
  ['a person by both names', { GivenName: 'Ann', FamilyName: 'Lee', CompanyName: 'Acme' }, 'Ann Lee'],
  ['a person who has no family name', { GivenName: 'Ann', FamilyName: null }, 'Ann '],
  ['a company', { IsCompany: true, GivenName: 'Ann', FamilyName: 'Lee', CompanyName: 'Acme' }, 'Acme'],
])('is found by the name of %s', (_, record, name) => expect(customer(record).customerFullName).toBe(name));

it.each([
  ['ends today', formatDate(), true],
  ['ends in the course of today', `${formatDate()} 00:00:00`, true],
  ['ended yesterday', formatDate(readDate().subtract(1, 'day').toDate()), false],
])('has a membership that %s', (_, ExpiryDate, isValid) => {
  const member = customer({ ActiveMembership: { Id: 3, Name: 'Gold', Discount: 10, ExpiryDate } });
  expect(member.activeMembership).toEqual({ tarVEXId: 3, name: 'Gold', discount: 10, expiryDate: ExpiryDate });
  expect(member.hasValidMembership()).toBe(isValid);
});

it.each([{}, { ActiveMembership: null }])('has no membership with %j', record => {
  expect(customer(record).activeMembership).toEqual({});
  expect(customer(record).hasValidMembership()).toBe(false);
});

it('a customer comes back from the store with pricing tiers and contacts, and belongs to Sales again', () => {
  const stored = customer({
    PricingTiers: [
      { Id: 7, CompanyId: 2 },
      { Id: 8, CompanyId: 3 },
      { Id: 9, CompanyId: 3 },
    ],
    Contacts: [{ QuoteContacts: [{ Id: 5, Email: 'ann@acme.test', Mobile: '0491' }], AllContacts: [{ Id: 6 }] }],
  });
  stored.setModuleName('SE');
  const restored = new Customer(JSON.parse(JSON.stringify(stored)));
  expect(restored.moduleName).toBe('SA');
  expect([restored.getCompanyPricingTier(3)?.tarVEXId, restored.getCompanyPricingTier(4)]).toEqual([8, undefined]);
  expect(restored.contacts[0].getQuoteContacts()[0].getMobile()).toBe('0491');
});
