import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withSqlite } from '../../../../testing/local-store';
import { textsOf } from '../../../../testing/texts-of';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ConfigService } from '../../../base/server/config.service';
import { fromServer } from '../../../base/store/from-server';
import { MaterialsTaxEditPage, TaxChoice } from './materials-tax-edit.page';

it('a new cost centre in the US has a tax for labour of its own, and names its defaults', async () => {
  TestBed.configureTestingModule({
    providers: [withSqlite(), { provide: NavController, useValue: { navigateForward: async () => {} } }],
  });
  await TestBed.inject(ConfigService).update({ settings: { company: {}, country: 'United States', incTax: false } });
  await vi.waitFor(() => expect(TestBed.inject(NumbersService).isUSBuild).toBe(true));
  const gst = fromServer(TaxCode, { Id: 1, Name: 'Sales tax', Rate: 8 });
  await TestBed.inject(TaxCodeService).store([gst]);
  const navParamsService = TestBed.inject(NavParamsService);
  navParamsService.navParams = { projectInfo: {}, isNewCostCentre: true, itemTaxCode: 1, laborTaxCode: -1 };
  const eventService = TestBed.inject(EventService);
  const chosen = vi.fn();
  eventService.events.UPDATE_NEW_COST_CENTER_TAX_CODE.subscribe(chosen);

  const fixture = TestBed.createComponent(MaterialsTaxEditPage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const texts = () => textsOf(page.querySelector('tax-codes')!);
  const labour = 'Use labour tax code';
  await vi.waitFor(() => expect(texts()).toEqual(['Material tax', 'Sales tax 8%', 'Labour tax', labour]));
  page.querySelectorAll<HTMLElement>('ion-item')[1].click();
  const choice = navParamsService.get<TaxChoice>('taxChoice');
  expect(choice).toMatchObject({ selectedTaxType: 'Labour', selectedTaxCodeID: -1 });
  expect(choice.listOfTaxCode.map(({ name }) => name)).toEqual(['Sales tax', labour]);
  eventService.publish('UPDATE_COST_CENTER_TAX_CODE', {
    selectedTaxCode: gst,
    taxCategory: 'Labour',
  });
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledExactlyOnceWith({ Material: 1, Labour: 1 }));
});
