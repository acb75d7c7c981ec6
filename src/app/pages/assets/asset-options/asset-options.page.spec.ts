import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { AssetSiteFilters, NamedValue } from '../../../areas/assets/asset-list-filters';
import { AssetOptionsPage } from './asset-options.page';

type Order = NamedValue<'ASC' | 'DESC'>;

const JOB_DATE: Order = { name: 'projectLastDate', value: 'DESC' };
const SITE_DATE: Order = { name: 'lastTestDate', value: 'ASC' };
const type = (value: number) => ({ name: 'assetTypeID', value });

it.each<[string, boolean, Order[], string, unknown[], Order[], NamedValue[]]>([
  [
    'the dates of tests on the job',
    true,
    [JOB_DATE],
    'lastTestDateDESC',
    ['lastTestDate'],
    [{ ...JOB_DATE, value: 'ASC' }],
    [],
  ],
  [
    'those at the site',
    false,
    [SITE_DATE],
    'lastTestDate',
    ['lastTestDateDESC', 3],
    [{ ...SITE_DATE, value: 'DESC' }],
    [type(3)],
  ],
  ['nothing', true, [], '', [], [], []],
  ['all types', true, [], '', ['walkOrder', -1], [{ name: 'walkOrder', value: 'ASC' }], [type(-1)]],
])('applies %s', async (_, viewJobSegment, order, shown, chosen, newOrder, newFilters) => {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ModalController, useValue: { dismiss } }] });
  const filters = new AssetSiteFilters();
  filters.setOrder(order);
  const fixture = TestBed.createComponent(AssetOptionsPage);
  fixture.componentRef.setInput('assetListFilters', filters);
  fixture.componentRef.setInput('viewJobSegment', viewJobSegment);
  fixture.autoDetectChanges();
  await fixture.whenStable();

  const page: HTMLElement = fixture.nativeElement;
  const selects = [...page.querySelectorAll('ion-select')];
  expect(selects[0].value).toBe(shown);
  for (const [at, value] of chosen.entries()) {
    selects[at].value = value;
    selects[at].dispatchEvent(new CustomEvent('ionChange', { detail: { value } }));
  }
  page.querySelector<HTMLElement>('[slot=end] ion-button')!.click();
  expect(dismiss).toHaveBeenCalledWith(filters);
  expect([filters.getOrder(), filters.getFilters()]).toEqual([newOrder, newFilters]);
});
