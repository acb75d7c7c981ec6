import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { Customer } from '../../../areas/customers/customer';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { EventService } from '../../../base/basics/event.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { LabourPage } from './labour.page';

async function open(rates: number[], more: object = {}) {
  TestBed.configureTestingModule({
    providers: [withSqlite(), { provide: MobileSecurityGroupService, useValue: { canViewPricing: async () => true } }],
  });
  const company = { isMultiCompany: true, sharedDefaults: false };
  await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  await TestBed.inject(LabourRatesService).store(
    [
      { Id: 1, Name: 'Plumber', CompanyId: 1, IsDefault: true, SellRateInc: 88 },
      { Id: 2, Name: 'Gas fitter', CompanyId: 1 },
      { Id: 3, Name: 'Gone', CompanyId: 1, IsRemoved: true },
      { Id: 4, Name: 'Of others', CompanyId: 2 },
    ].map(rate => fromServer(LabourRate, rate)),
  );
  const project = fromServer(SalesProject, { CompanyId: 1 });
  const customer = fromServer(Customer, { LabourRates: rates.map(Id => ({ Id, SellPriceInc: 70 })) });
  TestBed.inject(ProjectsService).navParams = { project, customer, ...more };
  const fixture = TestBed.createComponent(LabourPage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const rows = () => [...page.querySelectorAll('price-book-row')];
  return { customer, page, rows, names: () => rows().map(row => row.querySelector('strong')!.textContent) };
}

it.each([
  ['those that still exist and serve the company', [1, 2, 3, 4], ['Plumber', 'Gas fitter']],
  ['the default for a customer without any', [], ['Plumber']],
  ['none if all of his are gone', [3, 4], []],
])('lists the rates of a customer: %s', async (_, own, names) => {
  const { customer, page, ...list } = await open(own);
  const showsAll = async () => {
    await vi.waitFor(() => expect(list.names()).toEqual(names));
    if (!names.length) await vi.waitFor(() => expect(page.textContent).toContain('No items found.'));
  };
  await showsAll();
  // The list must be the same again after a search.
  for (const value of ['gone', '']) {
    page.querySelector('ion-searchbar')!.dispatchEvent(new CustomEvent('ionInput', { detail: { value } }));
    if (value) await vi.waitFor(() => expect(list.names()).toEqual([]));
  }
  await showsAll();
  expect(customer.labourRates).toHaveLength(own.length);
});

it('a search keeps the ticks, and time that is worked out is not asked for', async () => {
  const { page, rows, names } = await open([1, 2], { autoCalcLabor: true });
  await vi.waitFor(() => expect(rows().length).toBe(2));
  const tick = () =>
    rows()[0]
      .querySelector('ion-checkbox')!
      .dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
  tick();
  page.querySelector('ion-searchbar')!.dispatchEvent(new CustomEvent('ionInput', { detail: { value: 'gas' } }));
  await vi.waitFor(() => expect(names()).toEqual(['Gas fitter']));
  tick();
  await vi.waitFor(() => expect(page.querySelector('quantity-field, .link')).toBeNull());
  const added: unknown[] = [];
  TestBed.inject(EventService).events.EVENT_PRICEBOOK_ITEM_CREATED.subscribe(line => added.push(line));
  page.querySelector<HTMLElement>('price-book-add ion-button')!.click();
  await vi.waitFor(() =>
    expect(added).toMatchObject([
      { laborTypeId: 1, qty: 1 },
      { laborTypeId: 2, qty: 1 },
    ]),
  );
});
