import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withSqlite } from '../../../../testing/local-store';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../../areas/prices/catalogue-item.service';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { EventService } from '../../../base/basics/event.service';
import { ToastService } from '../../../base/basics/toast.service';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { PriceBookPage } from './price-book.page';

const navigateForward = vi.fn();
const presentToast = vi.fn();

interface Given {
  isQuote?: boolean;
  right?: number;
  isOnline?: boolean;
}

async function open({ isQuote = true, right = 1, isOnline = false }: Given, fill = async () => {}) {
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: CommonService, useValue: { isMobileAPIVersionGTE: async () => isOnline } },
      { provide: NavController, useValue: { navigateForward } },
      { provide: ToastService, useValue: { presentToast } },
      {
        provide: MobileSecurityGroupService,
        useValue: {
          canViewPricing: async () => true,
          getUserSecurityGroup: async () => ({ general: { selectCatalogueAndPrebuildGroups: right } }),
        },
      },
    ],
  });
  const service = TestBed.inject(ProjectsService);
  const CustomerDetails = { Id: 9, LabourRates: [{ Id: 7, SellPriceInc: 88 }, { Id: 8 }] };
  service.project = Object.assign(fromServer(SalesProject, { CompanyId: 1, CustomerDetails }), { isQuote });
  service.navParams = { estimate: new CostCenter() };
  await fill();
  const fixture = TestBed.createComponent(PriceBookPage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  await vi.waitFor(() => expect(page.querySelector('ion-item')).toBeTruthy());
  const search = (value: string) =>
    page.querySelector('ion-searchbar')!.dispatchEvent(new CustomEvent('ionInput', { detail: { value } }));
  return { page, search, service };
}

const namesIn = (page: HTMLElement) => [...page.querySelectorAll('ion-label')].map(label => label.textContent.trim());

it.each<[string, Given, string[], string]>([
  ['a quote, whatever the right', { right: 0 }, ['Pre-builds', 'Catalogue'], '/parts'],
  ['a job', { isQuote: false }, ['Pre-builds', 'Catalogue'], '/parts'],
  ['a job without the right to parts', { isQuote: false, right: 0 }, [], ''],
  [
    'a later server, whose catalogue is searched there',
    { isOnline: true },
    ['Pre-builds', 'Catalogue'],
    '/online-parts',
  ],
])('the price book offers the lists for %s', async (_, given, parts, catalogue) => {
  const { page, service } = await open(given);
  expect(namesIn(page)).toEqual([...parts, 'Labour', 'One Off Items', 'Service fees']);
  expect(!page.querySelector('ion-searchbar')).toBe(!!given.isOnline);
  if (!catalogue) return;
  page.querySelectorAll<HTMLElement>('ion-item')[1].click();
  await vi.waitFor(() => expect(navigateForward).toHaveBeenLastCalledWith(catalogue));
  expect(service.navParams).toMatchObject({ partsType: 'catalogue', project: service.project });
});

it('opens what it finds as it is listed: for the option, and with the add-on that the server has set', async () => {
  const { page, search, service } = await open({}, async () => {
    const item = fromServer(CatalogueItem, { Id: 100, CompanyId: 1, Name: 'Gas valve', IsAddOnEnabled: true });
    await TestBed.inject(CatalogueItemService).store(item);
  });
  const { estimate } = service.navParams;
  search('gas');
  await vi.waitFor(() => expect(page.querySelector('price-book-row .link')).toBeTruthy());
  page.querySelector<HTMLElement>('price-book-row .link')!.click();
  await vi.waitFor(() => expect(navigateForward).toHaveBeenLastCalledWith('/item-details'));
  expect(service.navParams).toMatchObject({ item: { tarVEXId: 100 }, isAddonApplied: true, qty: 1, itemAdded: null });
  expect(service.navParams.estimate).toBe(estimate);
});

it('finds labour, catalogue and pre-builds, page after page, and adds what is ticked before it says so', async () => {
  const record = (Id: number) => ({ Id, CompanyId: 1, Name: `Gas ${Id}` });
  const records = (count: number, first: number) => Array.from({ length: count }, (_, at) => record(first + at));
  const { page, search } = await open({}, async () => {
    const rates = { 7: 'Gas fitter', 8: 'Plumber', 9: 'Gas fitter of nobody' };
    await TestBed.inject(LabourRatesService).store(
      Object.entries(rates).map(([Id, Name]) => fromServer(LabourRate, { Id: Number(Id), CompanyId: 1, Name })),
    );
    const ofOthers = { ...record(99), CompanyId: 2 };
    await TestBed.inject(CatalogueItemService).store(
      [ofOthers, ...records(60, 100)].map(item => fromServer(CatalogueItem, item)),
    );
    await TestBed.inject(PrebuildItemService).store(records(3, 200).map(item => fromServer(PrebuildItem, item)));
  });
  const rows = () => [...page.querySelectorAll('price-book-row')];
  const names = () => rows().map(row => row.querySelector('strong')!.textContent);
  search('gas');
  await vi.waitFor(() => expect(rows().length).toBe(51), 20_000);
  expect(names().slice(0, 2)).toEqual(['Gas fitter', 'Gas 100']);
  for (const at of [0, 1])
    rows()
      [at].querySelector('ion-checkbox')!
      .dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));

  const complete = vi.fn();
  page.querySelector('ion-infinite-scroll')!.dispatchEvent(new CustomEvent('ionInfinite'));
  Object.assign(page.querySelector('ion-infinite-scroll')!, { complete });
  await vi.waitFor(() => expect(names().slice(-4)).toEqual(['Gas 159', 'Gas 200', 'Gas 201', 'Gas 202']), 20_000);
  expect(rows().length).toBe(64);

  const added = vi.fn();
  TestBed.inject(EventService).events.EVENT_PRICEBOOK_ITEM_CREATED.subscribe(added);
  page.querySelector<HTMLElement>('price-book-add ion-button')!.click();
  await vi.waitFor(() =>
    expect(added.mock.calls).toMatchObject([[{ laborTypeId: 7 }], [{ stockItem: { tarVEXId: 100 } }]]),
  );
  expect(presentToast).toHaveBeenCalledWith('Items have been added', expect.anything());
  expect(presentToast).toHaveBeenCalledAfter(added);
  // A busy machine takes its time over fifty rows.
}, 60_000);
