import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { nextRequest, refuse, withServer, withoutLoader } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { ITEM_TYPE_CATALOGUE, ITEM_TYPE_PREBUILD } from '../../../areas/projects/item-type';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { ToastService } from '../../../base/basics/toast.service';
import { StockItemDetailsPage } from './stock-item-details.page';

const costCentre = 'companies/0/jobs/1001/sections/500/costCenters/501';

describe('the details of an item', () => {
  const pop = vi.fn();
  const presentToast = vi.fn();
  const changes = vi.fn();

  beforeEach(() => {
    for (const mock of [pop, presentToast, changes]) mock.mockReset();
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        withoutLoader,
        { provide: NavController, useValue: { pop } },
        { provide: ToastService, useValue: { presentToast } },
      ],
    });
    const { isStockItemQtyChanged, updateProjectInfoSubscriber } = TestBed.inject(ObservableService);
    isStockItemQtyChanged.subscribe(changes);
    updateProjectInfoSubscriber.subscribe(() => changes('read again'));
  });

  const open = async (item: object, params: object, details: object = {}) => {
    TestBed.inject(NavParamsService).navParams = {
      projectInfo: { tarVEXId: 1001, companyId: 0, isQuote: false },
      selectedCostCentre: { tarVEXId: 501, sectionId: 500 },
      type: ITEM_TYPE_CATALOGUE,
      item,
      ...params,
    };
    const fixture = TestBed.createComponent(StockItemDetailsPage);
    fixture.autoDetectChanges();
    (await nextRequest('loadAttachments=true')).flush(details);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    const field = page.querySelector('input')!;
    const type = (text: string) => {
      field.value = text;
      field.dispatchEvent(new Event('input'));
    };
    const tap = (selector: string) => page.querySelector<HTMLElement>(selector)!.click();
    return { page, field, type, back: () => tap('[slot=start] ion-button'), done: () => tap('[slot=end] ion-button') };
  };

  it.each([
    ['what was changed', { tarVEXId: 41, qty: 2 }, '3', true, 3],
    ['nothing new', { tarVEXId: 41, qty: 0 }, '', false, null],
    ['a quantity with its own decimals', { tarVEXId: 41, qty: 1.125 }, undefined, false, 1.125],
  ])('hand %s back to the list', async (_, item: { qty: number }, text, isChanged, qty) => {
    const { back, type } = await open(item, { isFromCC: false });
    if (text !== undefined) type(text);
    back();
    await vi.waitFor(() => expect(pop).toHaveBeenCalled());
    expect(changes.mock.calls).toEqual([[isChanged]]);
    expect(item.qty).toBe(qty);
  });

  it('keep what was typed if the server refuses it, and ask before the way back drops it', async () => {
    const item = { tarVEXId: 41, dbID: 81, qty: 2 };
    const { back, done, field, type } = await open(item, { isFromCC: true });
    expect(field.value).toBe('2.00');
    type('3');
    done();
    const request = await nextRequest(`${costCentre}/catalogs/multiple/?module=QS`);
    expect(request.request.body).toEqual([{ Id: 81, Total: { Qty: 3 }, IsAddOnApplied: false }]);
    refuse(request, 500);
    await vi.waitFor(() =>
      expect(presentToast).toHaveBeenCalledWith(expect.stringContaining('Server error'), expect.anything()),
    );
    expect([field.value, pop.mock.calls.length]).toEqual(['3.00', 0]);
    const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirmDiscard').mockResolvedValue(false);
    back();
    await vi.waitFor(() => expect(confirm).toHaveBeenCalled());
    expect(pop).not.toHaveBeenCalled();
    confirm.mockResolvedValue(true);
    await vi.waitFor(() => {
      back();
      expect(pop).toHaveBeenCalled();
    });
    expect(item.qty).toBe(2);
    expect(changes).toHaveBeenCalledExactlyOnceWith('read again');
  });

  it('send the first quantity again if another one may have arrived', async () => {
    const { done, type } = await open({ tarVEXId: 41, dbID: 81, qty: 50 }, { isFromCC: true });
    type('30');
    done();
    (await nextRequest(`${costCentre}/catalogs/multiple/?module=QS`)).error(new ProgressEvent('error'));
    await vi.waitFor(() => expect(presentToast).toHaveBeenCalled());
    type('50');
    done();
    const request = await nextRequest(`${costCentre}/catalogs/multiple/?module=QS`);
    expect(request.request.body).toMatchObject([{ Id: 81, Total: { Qty: 50 } }]);
    request.flush({});
    await vi.waitFor(() => expect(pop).toHaveBeenCalled());
  });

  it('delete the line without a quantity, and the project is read again', async () => {
    const { done, type } = await open({ tarVEXId: 41, dbID: 81, qty: 2 }, { isFromCC: true });
    type('0');
    done();
    (await nextRequest(`${costCentre}/catalogs/81?module=QS`)).flush({});
    await vi.waitFor(() => expect(pop).toHaveBeenCalled());
    expect(changes).toHaveBeenCalledExactlyOnceWith('read again');
  });

  it('tell what a pre-build is made of, and what it costs with its add-on and tax', async () => {
    const { page } = await open(
      { tarVEXId: 10, name: 'Kit', partNo: 'PB', isAddonsApplied: true },
      { isFromCC: true, type: ITEM_TYPE_PREBUILD },
      {
        IsAddOnEnabled: true,
        Time: 1,
        AddOnTime: 1.5,
        MaterialsUsed: [{ Name: 'Light', Qty: 2 }],
        AddOnPrice: 40,
        AddOnPriceInc: 44,
        Attachments: { Manual: { Link: 'https://acme.example/kit.pdf' } },
      },
    );
    const texts = textsOf(page);
    expect(texts).toEqual(
      expect.arrayContaining(['PB | Kit', 'Addons: $44.00', 'Manual', '1.50 hrs', 'Light (Qty 2)']),
    );
    expect(page.querySelector('ion-toggle')).not.toBeNull();
  });
});
