import { TestBed } from '@angular/core/testing';
import { Field } from '../../../testing/field';
import { ToastService } from '../../base/basics/toast.service';
import { fromServer } from '../../base/store/from-server';
import { Customer } from './customer';
import { CustomerSearch } from './customer-search.service';
import { CustomersService } from './customers.service';
import { Site } from './site';
import { SiteSearch } from './site-search.service';
import { SitesService } from './sites.service';

let field: Field;
let customers: CustomerSearch;

const names = () => customers.results.map(({ customerFullName }) => customerFullName);
const asked = () => field.tenant.requests.filter(({ path }) => path.includes('/search')).length;

beforeEach(async () => {
  field = new Field();
  field.start();
  await field.logIn();
  const stored = field.tenant.state.customers.map(customer => fromServer(Customer, customer));
  await TestBed.inject(CustomersService).store([
    ...stored,
    fromServer(Customer, { GivenName: 'Bea', FamilyName: 'New' }),
  ]);
  customers = TestBed.runInInjectionContext(() => new CustomerSearch());
});

it('finds customers that are not sent yet, above those that the server finds', async () => {
  await customers.search(' bea ', true);
  expect(names()).toEqual(['Bea New']);
  await customers.search('');
  expect([names().slice(0, 2), customers.isLocal]).toEqual([['Bea New', 'Anna Lindqvist'], false]);
});

it('finds stored customers without a network, and the server’s when it is back', async () => {
  field.isOnline$.next(false);
  await customers.search('walsh');
  expect([names(), customers.isLocal]).toEqual([['Ellen Walsh'], true]);
  expect(await customers.getCustomer(customers.results[0])).toBe(customers.results[0]);
  field.isOnline$.next(true);
  await customers.search('walsh');
  expect([names(), customers.isLocal]).toEqual([['Ellen Walsh'], false]);
});

it('asks the server no more once it has failed', async () => {
  field.listFates = [500];
  await customers.search('');
  expect([customers.results.length, customers.isLocal]).toEqual([13, true]);
  const before = asked();
  customers.type('romano');
  await vi.waitFor(() => expect(names()).toEqual(['Marco Romano']));
  expect(asked()).toBe(before);
});

it('says that there are no customers, but not while somebody types', async () => {
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast');
  await customers.search('nobody', true);
  expect(tell).not.toHaveBeenCalled();
  await customers.showMore();
  expect(tell).toHaveBeenCalledExactlyOnceWith('No customers found', expect.anything());
});

describe('the sites of a customer', () => {
  let sites: SiteSearch;
  const found = () => sites.results.map(({ name }) => name);

  beforeEach(async () => {
    const stored = field.tenant.state.sites.map(site => fromServer(Site, site));
    const unsent = Object.assign(fromServer(Site, { Name: 'Granny flat' }), { clientIds: [201] });
    await TestBed.inject(SitesService).store([...stored, unsent]);
    sites = TestBed.runInInjectionContext(() => new SiteSearch());
    sites.customer = fromServer(Customer, { Id: 201 });
  });

  it.each<[string, () => void]>([
    ['the server finds', () => {}],
    ['the device holds without a network', () => field.isOnline$.next(false)],
    ['the device holds when the server fails', () => (field.listFates = [500])],
  ])('are those that %s', async (_, happen) => {
    happen();
    await sites.search();
    expect(found().sort()).toEqual(['8 Jacaranda Street, New Farm', 'Granny flat']);
  });

  it('are those that were handed over, and nobody is asked', async () => {
    sites.given = ['Workshop', 'Office'].map(Name => fromServer(Site, { Name }));
    await sites.search();
    expect(found()).toEqual(['Workshop', 'Office']);
    sites.type(' OFF');
    await vi.waitFor(() => expect(found()).toEqual(['Office']));
    expect(asked()).toBe(0);
  });
});
