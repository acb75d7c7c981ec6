import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { CustomersAPIService, FoundCustomer } from './customers-api.service';
import { SitesAPIService } from './sites-api.service';

describe('the server’s customers and sites', () => {
  const get = vi.fn();
  let customersAPIService: CustomersAPIService;
  let sitesAPIService: SitesAPIService;

  beforeEach(async () => {
    get.mockReset();
    TestBed.configureTestingModule({ providers: [withSqlite(), { provide: APIService, useValue: { get } }] });
    await TestBed.inject(UserService).update({ currentModule: 'SE', mobileAPIVersion: '12.0' });
    customersAPIService = TestBed.inject(CustomersAPIService);
    sitesAPIService = TestBed.inject(SitesAPIService);
  });

  it.each<[string, string, Partial<FoundCustomer>, string, number | undefined]>([
    ['a contract', '12.0', { id: 30, customerID: 7, isCustomer: false }, 'individuals/7', 30],
    ['a company', '12.0', { id: 8, isCompany: true, isCustomer: true }, 'companies/8', undefined],
    ['what an older server finds', '11.5', { id: 9, isCustomer: false }, 'individuals/9', undefined],
  ])('open from %s', async (_, mobileAPIVersion, found, path, contractId) => {
    await TestBed.inject(UserService).update({ mobileAPIVersion });
    get.mockResolvedValue({ Id: 7, GivenName: 'Ann', FamilyName: 'Lee' });
    const customer = await customersAPIService.downloadCustomer(found as FoundCustomer, 2);
    expect(get).toHaveBeenCalledWith(`companies/2/customers/${path}?module=SE`);
    expect(customer).toMatchObject({ tarVEXId: 7, customerFullName: 'Ann Lee' });
    expect(customer?.contractId).toBe(contractId);
  });

  it('are searched for whatever was typed', async () => {
    get.mockResolvedValue([]);
    await customersAPIService.downloadCustomerList('Ann & Co', 2, 3);
    await sitesAPIService.downloadSiteList('#5', 1, 7, 3);
    expect(get.mock.calls).toEqual([
      ['companies/3/searchCustomers/?search=Ann%20%26%20Co&loadPage=2&module=SE'],
      ['companies/3/searchSites/?clientID=7&search=%235&loadPage=1&module=SE'],
    ]);
  });

  it('are missing if the server fails, which a search tells', async () => {
    get.mockRejectedValue('Server error');
    expect(await customersAPIService.downloadCustomerContracts(1, 7, true)).toBeNull();
    expect(await sitesAPIService.downloadSite(5, 1)).toBeNull();
    expect(await sitesAPIService.downloadSiteContracts(1, 5)).toEqual([]);
    await expect(customersAPIService.downloadCustomerList('', 1, 1)).rejects.toBe('Server error');
  });
});
