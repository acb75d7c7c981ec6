import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { Customer } from '../../../areas/customers/customer';
import { CustomersService } from '../../../areas/customers/customers.service';
import { NewCustomersService } from '../../../areas/customers/new-customers.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { ConfigService } from '../../../base/server/config.service';
import { UserService } from '../../../base/server/user.service';
import { NewCustomerPage } from './new-customer.page';

it('a customer whom the server has refused is corrected everywhere, and not created twice', async () => {
  const navigateBack = vi.fn();
  TestBed.configureTestingModule({
    providers: [withServer(), UserService, { provide: NavController, useValue: { navigateBack } }],
  });
  const customer = Object.assign(new Customer(), { givenName: 'Ann', familyName: 'Lee', email: 'ann@', phone: '07' });
  Object.assign(customer.addressDetails, { address: '8 Jacaranda Street', city: 'New Farm' });
  await TestBed.inject(NewCustomersService).create(customer);
  const projectsService = TestBed.inject(ProjectsService);
  await projectsService.store(Object.assign(new SalesProject(), { customerDetails: customer, draft: true }));

  projectsService.navParams = { dataForProject: { source: '/job-quote', companyId: 0, customer } };
  const fixture = TestBed.createComponent(NewCustomerPage);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  fixture.componentInstance['newCustomerFormGroup'].patchValue({ email: 'ann@mail.example' });
  await fixture.componentInstance['onCreateCustomer']();

  expect(navigateBack).toHaveBeenCalledWith('/job-quote');
  const corrected = { phone: '07', email: 'ann@mail.example', addressDetails: { address: '8 Jacaranda Street' } };
  expect(await TestBed.inject(CustomersService).get()).toMatchObject([corrected]);
  expect(await projectsService.get()).toMatchObject([{ customerDetails: corrected }]);
  const messages = await TestBed.inject(ApiMessageDbService).get();
  expect(messages.map(({ body }) => body)).toMatchObject([{ GivenName: 'Ann', Email: 'ann@mail.example' }]);
});

it('a new company can be corrected', async () => {
  TestBed.configureTestingModule({ providers: withServer() });
  const customer = Object.assign(new Customer(), { isCompany: true, companyName: 'Beta Inc' });
  TestBed.inject(ProjectsService).navParams = { dataForProject: { source: '/job-quote', companyId: 0, customer } };
  const fixture = TestBed.createComponent(NewCustomerPage);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  expect(fixture.componentInstance['newCustomerFormGroup'].valid).toBe(true);
});

it('a half-typed customer outlives the end of the app, until the technician gives him up', async () => {
  TestBed.configureTestingModule({ providers: [withServer(), { provide: NavController, useValue: { pop: vi.fn() } }] });
  const config = TestBed.inject(ConfigService);
  vi.spyOn(config, 'getCountry').mockResolvedValue('Australia');
  vi.spyOn(config, 'getSupportedCountries').mockResolvedValue({});
  vi.spyOn(config, 'getStates').mockResolvedValue([]);
  TestBed.inject(ProjectsService).navParams = { dataForProject: { source: '/project', companyId: 0 } };
  const open = async () => {
    const fixture = TestBed.createComponent(NewCustomerPage);
    fixture.autoDetectChanges();
    const page = fixture.componentInstance;
    await vi.waitFor(() => expect(page['address']).toBeDefined());
    const customer = page['newCustomerFormGroup'];
    const address = page['address']!;
    const typed = () => [customer.value.type, customer.value.companyName, address.value.suburb];
    return { page, customer, address, typed };
  };
  const { customer, address } = await open();
  customer.patchValue({ type: 'company', companyName: 'Harbour Cafe' });
  address.patchValue({ suburb: 'New Farm' });
  const again = await open();
  await vi.waitFor(() => expect(again.typed()).toEqual(['company', 'Harbour Cafe', 'New Farm']));
  expect(again.customer.valid).toBe(true);

  await again.page['goBack']();
  const { typed } = await open();
  expect(typed()).toEqual(['individual', '', '']);
});
