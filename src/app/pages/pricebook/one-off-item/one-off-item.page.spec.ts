import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { nextRequest, withServer, withoutLoader } from '../../../../testing/server';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { CostCenterOneOffItem } from '../../../areas/sales/cost-center-one-off-item';
import { ProjectsService } from '../../../areas/sales/project.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { ConfigService } from '../../../base/server/config.service';
import { fromServer } from '../../../base/store/from-server';
import { OneOffItemPage } from './one-off-item.page';

describe('a one-off item', () => {
  // The page stays for a moment after the first tap, so it can be tapped again.
  const pop = vi.fn(() => new Promise(resolve => setTimeout(resolve, 50)));

  beforeEach(async () => {
    pop.mockClear();
    TestBed.configureTestingModule({
      providers: [withServer(), withoutLoader, { provide: NavController, useValue: { pop } }],
    });
    await TestBed.inject(TaxCodeService).store(
      [
        { Id: 1, Rate: 10, IsPartIncomeDefault: true },
        { Id: 2, Rate: 20 },
      ].map(code => fromServer(TaxCode, code)),
    );
  });

  /** Fills in what is given and taps "Add" or "Save". */
  const submit = (values: object) => {
    const fixture = TestBed.createComponent(OneOffItemPage);
    fixture.componentInstance['form'].patchValue(values);
    fixture.autoDetectChanges();
    const button = fixture.nativeElement.querySelector('[slot=end] ion-button');
    button.click();
    button.click();
    return button.textContent.trim();
  };

  const line = { description: 'Skip hire', qty: 2 };
  it.each([
    ['with its tax', false, { ...line, price: 110 }, { itemTaxCodeId: 1 }, [1, 100, 110, 200, 220]],
    ['without tax in the US', true, { ...line, price: 100 }, { itemTaxCodeId: 1 }, [1, 100, 110, 200, 220]],
    ['of labour', false, { ...line, type: 'labour', price: 120 }, { labourTaxCodeId: 2 }, [2, 100, 120, 200, 240]],
    ['of an option without tax codes', false, { ...line, price: 110 }, { itemTaxCodeId: -1 }, [1, 100, 110, 200, 220]],
  ])('goes to the option once: a price %s', async (_, isUSBuild, values, navParams, expected) => {
    const country = isUSBuild ? 'United States' : 'Australia';
    await TestBed.inject(ConfigService).update({ settings: { company: {}, country, incTax: true } });
    await vi.waitFor(() => expect(TestBed.inject(NumbersService).isUSBuild).toBe(isUSBuild));
    TestBed.inject(ProjectsService).navParams = navParams;
    const added: CostCenterOneOffItem[] = [];
    const { EVENT_PRICEBOOK_ITEM_CREATED } = TestBed.inject(EventService).events;
    EVENT_PRICEBOOK_ITEM_CREATED.subscribe(item => added.push(item as CostCenterOneOffItem));
    expect(submit(values)).toBe('Add');
    await vi.waitFor(() => expect(pop).toHaveBeenCalledOnce());
    const [{ salesTaxCodeId, sellPrice, sellPriceInc, totals }, ...more] = added;
    expect([salesTaxCodeId, sellPrice, sellPriceInc, totals.taxExc, totals.taxInc]).toEqual(expected);
    expect(more).toEqual([]);
  });

  it('changes the line of an option, or the one of an invoice on the server', async () => {
    const item = fromServer(CostCenterOneOffItem, {
      Id: 81,
      Description: 'Skip',
      IsMaterial: false,
      Qty: 1,
      SellPrice: 50,
      SellPriceInc: 60,
      SalesTaxCode: 2,
    });
    TestBed.inject(ProjectsService).navParams = { item };
    const changed = vi.fn();
    TestBed.inject(EventService).events.EVENT_PRICEBOOK_ITEM_MODIFIED.subscribe(changed);
    expect(submit({ price: 72 })).toBe('Save');
    await vi.waitFor(() => expect(changed).toHaveBeenCalledExactlyOnceWith(item));
    expect(item).toMatchObject({ isMaterial: false, sellPrice: 60, sellPriceInc: 72, salesTaxCodeId: 2 });
    // This is what remains of 49.95 after its tax was taken off and added again.
    item.sellPriceInc = 49.949999999999996;
    expect(TestBed.createComponent(OneOffItemPage).componentInstance['form'].value.price).toBe(49.95);
    // The server has rounded these two prices.
    Object.assign(item, { sellPrice: 59.99, sellPriceInc: 71.99 });
    submit({ qty: 2 });
    await vi.waitFor(() => expect(item.totals).toMatchObject({ taxExc: 119.98, taxInc: 143.98 }));
    item.sellPriceInc = 72;

    TestBed.inject(NavParamsService).navParams = {
      navigatedFromServiceModule: true,
      isInvoicing: true,
      itemTaxCodeId: 1,
      labourTaxCodeId: 1,
      item,
      projectInfo: { companyId: 0, tarVEXId: 1001, isQuote: false },
      selectedCostCentre: { sectionId: 500, tarVEXId: 501 },
    };
    const readAgain = vi.fn();
    TestBed.inject(ObservableService).updateProjectInfoSubscriber.subscribe(readAgain);
    submit({ qty: 3 });
    const { request, flush } = await nextRequest('costCenters/501/oneOffs/81?module=IV').then(sent => ({
      request: sent.request,
      flush: () => sent.flush(null),
    }));
    expect(request).toMatchObject({
      method: 'PATCH',
      body: { Type: 'Labour', SellPriceInc: 72, SalesTaxCode: 2, Total: { Qty: 3 } },
    });
    flush();
    await vi.waitFor(() => expect(readAgain).toHaveBeenCalledOnce());
  });
});
