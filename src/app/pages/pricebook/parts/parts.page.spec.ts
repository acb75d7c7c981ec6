import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../../areas/prices/catalogue-item.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { lineOf } from '../../../areas/sales/price-book-lines';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesNavParams } from '../../../areas/sales/sales-nav-params';
import { SalesProject } from '../../../areas/sales/sales-project';
import { EventService } from '../../../base/basics/event.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { PartsPage } from './parts.page';

const project = fromServer(SalesProject, { CompanyId: 1 });
let viewPricing: boolean;

beforeEach(() => {
  viewPricing = true;
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: MobileSecurityGroupService, useValue: { canViewPricing: async () => viewPricing } },
    ],
  });
});

function open(navParams: SalesNavParams): HTMLElement {
  Object.assign(TestBed.inject(ProjectsService), { project, navParams: { project, ...navParams } });
  const fixture = TestBed.createComponent(PartsPage);
  fixture.autoDetectChanges();
  return fixture.nativeElement;
}

const rowsOf = (page: HTMLElement) => [...page.querySelectorAll('price-book-row')];

it('what is ticked stays so while the list grows, and another list begins without', async () => {
  const items = Array.from({ length: 60 }, (_, at) =>
    fromServer(CatalogueItem, { Id: at + 1, CompanyId: 1, Name: 'Valve', DisplayOrder: at }),
  );
  await TestBed.inject(CatalogueItemService).store(items);
  const page = open({ partsType: 'catalogue' });
  const add = page.querySelector<HTMLIonButtonElement>('price-book-add ion-button')!;
  const goOn = async () => {
    await vi.waitFor(() => expect([rowsOf(page).length, add.disabled]).toEqual([50, true]), 20_000);
    const detail = { checked: true };
    rowsOf(page)[0].querySelector('ion-checkbox')!.dispatchEvent(new CustomEvent('ionChange', { detail }));
    await vi.waitFor(() => expect(add.disabled).toBe(false));
    page.querySelector('ion-infinite-scroll')!.dispatchEvent(new CustomEvent('ionInfinite'));
    await vi.waitFor(() => expect(rowsOf(page).length).toBe(60), 20_000);
    return add.disabled;
  };
  expect(await goOn()).toBe(false);
  page.querySelector('ion-searchbar')!.dispatchEvent(new CustomEvent('ionInput', { detail: { value: 'valve' } }));
  expect(await goOn()).toBe(false);
  // A busy machine takes its time over fifty rows.
}, 60_000);

it.each([
  ['shared', ['Call-out', 'Parking']],
  ['of each company', ['Parking']],
])('service fees follow the defaults, here %s, and nobody sees prices without the right', async (kind, names) => {
  const company = { isMultiCompany: true, sharedCatalog: false, sharedDefaults: kind === 'shared' };
  await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  const fee = (Id: number, Name: string, CompanyId: number, more = {}) =>
    fromServer(PrebuildItem, { Id, Name, CompanyId, IsServiceFee: true, ...more });
  const kit = fee(4, 'Kit', 1, { IsServiceFee: false });
  await TestBed.inject(PrebuildItemService).store([
    fee(1, 'Parking', 1),
    fee(2, 'Call-out', 2),
    fee(3, 'Old', 1, { Archived: true }),
    kit,
  ]);
  viewPricing = false;
  const page = open({ partsType: 'prebuild', type: 'service' });
  await vi.waitFor(() =>
    expect(rowsOf(page).map(row => row.textContent.trim())).toEqual(names.map(name => expect.stringContaining(name))),
  );
  expect(page.textContent).not.toContain('$');

  // The option now has one of the fees.
  const partItems = [lineOf(fee(1, 'Parking', 1), 2, { project, tier: null })];
  const payload = { partItems, laborItems: [], autoCalcLabor: false, customer: null, project };
  TestBed.inject(NgZone).run(() => TestBed.inject(EventService).publish('ADDED_ITEMS_MODIFIED', payload));
  await vi.waitFor(() => expect(rowsOf(page).at(-1)!.textContent).toMatch(/Qty 2\s+Added/));
});
