import { TestBed } from '@angular/core/testing';
import { Field } from '../../../testing/field';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { LabourRate } from '../prices/labour-rate';
import { LabourRatesService } from '../prices/labour-rates.service';
import { TaxCode } from '../prices/tax-code';
import { TaxCodeService } from '../prices/tax-code.service';
import { Customer } from './customer';
import { CustomersService } from './customers.service';
import { NewCustomersService } from './new-customers.service';

let field: Field;
let newCustomers: NewCustomersService;
let customers: CustomersService;

const company = (record: ServerRecord) => fromServer(Customer, { IsCompany: true, CompanyId: 2, ...record });

beforeEach(async () => {
  field = new Field();
  field.start();
  await field.logIn();
  newCustomers = TestBed.inject(NewCustomersService);
  customers = TestBed.inject(CustomersService);
});

it.each<[string, boolean, ServerRecord, boolean]>([
  ['whatever the case of its letters', true, { CompanyName: 'ACME' }, false],
  ['not by a person', false, { IsCompany: false, GivenName: 'Acme' }, false],
  ['not by a customer of the past', false, { CompanyName: 'Acme', Archived: true }, false],
  ['not in another company', false, { CompanyName: 'Acme', CompanyId: 3 }, false],
  ['in another company that shares its customers', true, { CompanyName: 'Acme', CompanyId: 3 }, true],
])('the name of a company is taken %s', async (_, isTaken, stored, isShared) => {
  vi.spyOn(TestBed.inject(ConfigService), 'isSharedCustomers').mockResolvedValue(isShared);
  await customers.store(company(stored));
  expect(await newCustomers.isNameTaken(company({ CompanyName: 'acme' }))).toBe(isTaken);
});

it('a new customer has the rates of the company with their tax before he is stored', async () => {
  await TestBed.inject(TaxCodeService).store(fromServer(TaxCode, { Id: 4, Rate: 10 }));
  const rate = { CostRate: 40, Markup: 25, TaxCodeId: 4, CustomerTemplate: true };
  const rates = [
    { Id: 1, ...rate },
    { Id: 2, ...rate, CustomerTemplate: false },
    { Id: 3, ...rate, IsRemoved: true },
    { Id: 5, ...rate, CompanyId: 9 },
  ];
  await TestBed.inject(LabourRatesService).store(rates.map(record => fromServer(LabourRate, record)));
  vi.spyOn(TestBed.inject(ConfigService), 'isSharedDefaults').mockResolvedValue(true);
  await newCustomers.create(fromServer(Customer, { GivenName: 'Ann', FamilyName: 'Lee', Email: 'ann@lee.test' }));
  const [{ labourRates, contacts, customerFullName }] = await customers.get();
  expect(labourRates).toMatchObject([{ tarVEXId: 1, sellPrice: 50, sellPriceInc: 55 }]);
  expect(contacts[0].quoteContacts).toMatchObject([{ tarVEXId: -1, email: 'ann@lee.test' }]);
  expect(customerFullName).toBe('Ann Lee');
});

it('creating a customer fails on a full phone, and the next try makes no second one', async () => {
  const customer = fromServer(Customer, { GivenName: 'Ann', FamilyName: 'Lee' });
  vi.spyOn(customers, 'updateOrInsertBulkWithTarvexId').mockRejectedValueOnce(new Error('disk is full'));
  await expect(newCustomers.create(customer)).rejects.toThrow('disk is full');
  await newCustomers.create(Object.assign(customer, { moduleName: 'SE' }));
  expect(await customers.get()).toHaveLength(1);
  const messages = await TestBed.inject(ApiMessageDbService).get();
  expect(messages.map(({ url }) => url)).toEqual(['/customers/individuals/?module=SE']);
});
