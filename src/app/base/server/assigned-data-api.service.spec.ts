/*
 * Checks which companies are asked for assigned data, with which options, and what ends up in the
 * local tables. The HTTP side is a mock, while the records go through the app's own table services
 * on a test database. By default the mock answers with one record whose Id is the company number
 * in the route, so the resulting Ids show who was asked and in what order.
 */
import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { Customer } from '../../areas/customers/customer';
import { CustomersService } from '../../areas/customers/customers.service';
import { APIService } from './api.service';
import { AssignedDataAPIService } from './assigned-data-api.service';
import { CompanySharing } from './config';
import { ConfigService } from './config.service';
import { LastRefreshDateService } from './last-refresh-date.service';
import { MobileSecurityGroup } from './mobile-security-group';
import { MobileSecurityGroupDBService } from './mobile-security-group-db.service';
import { Company } from './user';
import { UserService } from './user.service';

describe('AssignedDataAPIService', () => {
  // Repeats the constants with the values they have in APIService, because this object replaces
  // the whole service.
  const api = {
    API_HEADERS_RESULT_PAGES: 'result-pages',
    COMPANY_SHARED_CUSTOMERS: 'shared_customers',
    COMPANY_SHARED_DEFAULTS: 'shared_defaults',
    COMPANY_SHARED_GET_ALL: 'shared_get_all',
    get: vi.fn(),
    getByPages: vi.fn(),
  };
  let assignedDataAPIService: AssignedDataAPIService;

  beforeEach(async () => {
    // Also drops answers queued with the Once methods, so it has to come before the default answer
    // is set.
    vi.resetAllMocks();
    // For example, companies/2/plants/ splits into companies, 2 and plants, and gives a record
    // with Id 2.
    api.get.mockImplementation(async route => ({ data: [{ Id: Number(route.split('/')[1]) }], headers: {} }));
    TestBed.configureTestingModule({ providers: [withSqlite(), { provide: APIService, useValue: api }] });
    assignedDataAPIService = TestBed.inject(AssignedDataAPIService);
    // Company 2 comes before the default company 1, so the expected order 2, 1 shows that the
    // order of assignment is kept.
    const assignedCompanies = [{ id: 2 }, { id: 1 }] as Company[];
    await TestBed.inject(UserService).update({ defaultCompany: { id: 1 }, assignedCompanies });
  });

  const setCompany = (company: CompanySharing) =>
    TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });

  // Without several companies the route uses company 0. The sharedDefaults setting narrows the
  // request to the default company for the scope shared_defaults, but not for shared_get_all.
  it.each([
    [{ isMultiCompany: false }, 'shared_get_all', [0]],
    [{ isMultiCompany: true, sharedDefaults: true }, 'shared_defaults', [1]],
    [{ isMultiCompany: true, sharedDefaults: false }, 'shared_defaults', [2, 1]],
    [{ isMultiCompany: true, sharedDefaults: true }, 'shared_get_all', [2, 1]],
    [{ isMultiCompany: true }, 'shared_get_default', [1]],
  ])('with %o asks for "%s" the companies %o', async (company, scope, ids) => {
    await setCompany(company);
    const records = await assignedDataAPIService.getAssignedData({ type: 'plants', scope, query: {} });
    expect(records.map(({ Id }) => Id)).toEqual(ids);
  });

  it('joins the pages of a list', async () => {
    api.get.mockResolvedValue({ data: [{ Id: 1 }], headers: { 'result-pages': '3' } });
    api.getByPages.mockResolvedValue([{ Id: 2 }, { Id: 3 }]);
    const query = { module: 'SA', name: 'a b' };
    const records = await assignedDataAPIService.getAssignedData({ type: 'setup/zones', scope: '', query });
    expect(records).toEqual([{ Id: 1 }, { Id: 2 }, { Id: 3 }]);
    const route = 'companies/0/setup/zones/?module=SA&name=a%20b';
    // The later pages must get the options of the first request, or they could be filtered by
    // another date.
    const [, options] = api.get.mock.lastCall!;
    expect(api.getByPages).toHaveBeenCalledWith(route, 3, 'setup/zones', options);
  });

  it.each([
    ['what merges', { module: 'SA' }, {}, 'Sales'],
    ['what Service asks for in its own name', { module: 'SE' }, { module: 'SA' }, 'Sales'],
    ['what replaces', { module: 'SA' }, { checkLocalData: false }, null],
    ['what no module refreshes', { module: 'CM' }, {}, null],
    ['items whose images are missing', { module: 'SA' }, { type: 'catalogsWithImages' }, null],
  ])('asks for all changes since the last refresh, or for everything: %s', async (_, query, more, expected) => {
    await TestBed.inject(UserService).update({ downloadImages: true, prevDownloadImages: false });
    // The expected header is 30 April 06:00 GMT, 26 hours before this time as written.
    await TestBed.inject(LastRefreshDateService).setSaleRefreshDate('2024-05-01 08:00:00');
    // The row's own values come last, so they can switch off checkLocalData or replace the type
    // and module.
    await assignedDataAPIService.getAssignedData({ type: 'plants', scope: '', query, checkLocalData: true, ...more });
    // The module name in a row just counts as true here. A null stays null, and APIService then
    // sends no If-Modified-Since header.
    const since = expected && 'Tue, 30 Apr 2024 06:00:00 GMT';
    expect(api.get).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ modifiedSinceDate: since }));
  });

  // The contact belongs to company 2. With customers of its own that company is asked, with shared
  // customers the default company 1 is. Two calls for two questions show that no other company is
  // asked as well.
  it('asks for a single customer if customers are the company’s own', async () => {
    const contact = { custId: 345, isCompany: true, companyId: 2 };
    const ask = async (sharedCustomers: boolean) => {
      await setCompany({ isMultiCompany: true, sharedCustomers });
      const scope = 'shared_customers';
      await assignedDataAPIService.getAssignedData({ type: 'customers', scope, query: { module: 'SA' }, contact });
      return api.get.mock.lastCall?.[0];
    };
    expect(await ask(false)).toBe('companies/2/customers/companies/345?module=SA');
    expect(await ask(true)).toBe('companies/1/customers/companies/345?module=SA');
    expect(api.get).toHaveBeenCalledTimes(2);
  });

  // A 404 or 304 for the first page counts as an empty list. A 500 gives null and raises the
  // failure count, and so does a 404 for a later page: the first page's record 9 is then dropped,
  // because half a list must not pass for a whole one.
  it.each([
    ['has nothing', { status: 404 }, undefined, [], 0],
    ['has nothing new', { status: 304 }, undefined, [], 0],
    ['breaks down', { status: 500 }, undefined, null, 1],
    ['breaks down at the second page', undefined, { status: 404 }, null, 1],
  ])('goes on without a company that %s', async (_, first, second, answer, failures) => {
    await setCompany({ isMultiCompany: true });
    // The queued answer goes to company 2, which is asked first; company 1 gets the default
    // answer.
    if (first) api.get.mockRejectedValueOnce(first);
    else api.get.mockResolvedValueOnce({ data: [{ Id: 9 }], headers: { 'result-pages': '2' } });
    api.getByPages.mockRejectedValue(second);
    const data = { type: 'plants', scope: 'shared_get_all', query: {} };
    expect(await assignedDataAPIService.getAnswers(data)).toEqual([answer, [{ Id: 1 }]]);
    expect(assignedDataAPIService.failures).toBe(failures);

    // With needsAll even a 404 rejects, although the same status gave an empty list above.
    api.get.mockRejectedValueOnce({ status: 404 });
    await expect(assignedDataAPIService.getAnswers({ ...data, needsAll: true })).rejects.toEqual({ status: 404 });
  });

  it('keeps a record that the server takes while a list without it is on its way', async () => {
    const table = TestBed.inject(CustomersService);
    await table.store(Object.assign(new Customer(), { id: 'made here' }));
    // The record gets its server id 7 inside the mocked request, after the download has begun and
    // before the list arrives. The list holds just record 1, yet record 7 must survive the
    // replacement.
    api.get.mockImplementationOnce(async () => {
      await table.setServerId('made here', 7);
      return { data: [{ Id: 1 }], headers: {} };
    });
    await assignedDataAPIService.storeAssignedData({
      type: 'customers',
      model: Customer,
      table,
      checkLocalData: false,
      scope: 'shared_get_default',
      query: { module: 'SA' },
    });
    expect(await table.getTarvexIds()).toEqual([7, 1]);
    // The local id shows that this is still the same record and not a new copy.
    expect(await table.getBytarVEXId(7)).toHaveProperty('id', 'made here');
  });

  // An object with an Id counts as a list of one and replaces record 8. An object without an Id is
  // no record, so record 8 stays.
  it.each([
    ['a record', { Id: 3 }, [3]],
    ['something else', { Message: 'Come back later' }, [8]],
  ])('takes %s in place of a list for what it is', async (_, data, ids) => {
    const table = TestBed.inject(CustomersService);
    const source = { type: 'customers', model: Customer, table, checkLocalData: false, scope: '', query: {} };
    await table.store(Object.assign(new Customer(), { tarVEXId: 8 }));
    api.get.mockResolvedValue({ data, headers: {} });
    await assignedDataAPIService.storeAssignedData(source);
    expect(await table.getTarvexIds()).toEqual(ids);
  });

  it('leaves the table as it is when one company’s records don’t come', async () => {
    await setCompany({ isMultiCompany: true });
    const table = TestBed.inject(MobileSecurityGroupDBService);
    const download = () =>
      assignedDataAPIService.storeAssignedData({
        type: 'setup/securitygroup',
        model: MobileSecurityGroup,
        table,
        checkLocalData: false,
        scope: 'shared_get_all',
        query: { module: 'CM' },
      });
    await download();
    expect(await table.getCount()).toBe(2);
    // Company 2 delivers record 3, then company 1 fails with a plain text. That rejects the whole
    // download, and record 3 isn't stored.
    api.get.mockResolvedValueOnce({ data: [{ Id: 3 }], headers: {} }).mockRejectedValueOnce('Server error');
    await expect(download()).rejects.toEqual({ success: false, message: 'Server error' });
    expect(await table.getCount()).toBe(2);

    // A failure with a status lets the download go on. Record 3 is added, but 2 and 1 stay, since
    // an incomplete answer can't tell which records are gone.
    api.get.mockResolvedValueOnce({ data: [{ Id: 3 }], headers: {} }).mockRejectedValueOnce({ status: 500 });
    await download();
    expect(await table.getTarvexIds()).toEqual([2, 1, 3]);

    // A failed write reaches the caller in the same form as a failed request.
    vi.spyOn(table.dbService, 'write').mockRejectedValue(new Error('disk full'));
    await expect(download()).rejects.toEqual({ success: false, message: expect.any(String) });
  });
});
