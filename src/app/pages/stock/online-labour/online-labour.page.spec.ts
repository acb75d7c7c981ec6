import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { pressBackButton } from '../../../../testing/press-back-button';
import { nextRequest, refuse, withServer, withoutLoader } from '../../../../testing/server';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { OnlineLabourPage } from './online-labour.page';

const costCentre = 'jobs/1001/sections/500/costCenters/501';

describe('labour whose hours the server works out', () => {
  const pop = vi.fn();
  const confirmDiscard = vi.fn(async () => false);

  const open = async () => {
    pop.mockReset();
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        { provide: AlertService, useValue: { confirmDiscard } },
        withoutLoader,
        { provide: NavController, useValue: { pop } },
        { provide: ToastService, useValue: { presentToast: async () => {} } },
      ],
    });
    const line = (dbID: number, id: number) => ({ dbID, id, time: 0 });
    TestBed.inject(NavParamsService).navParams = {
      projectInfo: { tarVEXId: 1001, companyId: 0, customerId: 207, isQuote: false },
      selectedCostCentre: { tarVEXId: 501, sectionId: 500, labour: [line(81, 1), line(82, 2)] },
      isAutoCalcLabour: true,
    };
    const fixture = TestBed.createComponent(OnlineLabourPage);
    fixture.autoDetectChanges();
    fixture.componentInstance.ionViewWillEnter();
    return fixture.nativeElement as HTMLElement;
  };
  const rates = ['Plumber', 'Apprentice', 'Gas fitter'].map((Name, at) => ({ Id: at + 1, Name, TaxCodeId: 1 }));
  const answerRates = async () => (await nextRequest('customerLaborRates/?customerID=207&module=QS')).flush(rates);

  it('is only deleted if it was unticked, and the page asks before it discards changes', async () => {
    const page = await open();
    await answerRates();
    const boxes = await vi.waitFor(() => {
      const found = page.querySelectorAll('ion-checkbox');
      expect(found).toHaveLength(3);
      return found;
    });
    const tick = (at: number, checked: boolean) =>
      boxes[at].dispatchEvent(new CustomEvent('ionChange', { detail: { checked } }));
    tick(1, false);
    tick(2, true);
    pressBackButton();
    await vi.waitFor(() => expect(confirmDiscard).toHaveBeenCalledOnce());
    await new Promise(resolve => setTimeout(resolve));
    expect(pop).not.toHaveBeenCalled();

    page.querySelector<HTMLElement>('[slot=end] ion-button')!.click();
    const added = await nextRequest(`${costCentre}/labors/multiple/?module=QS`);
    expect(added.request).toMatchObject({
      method: 'POST',
      body: [{ LaborType: 3, IsAutoCalculated: true, Total: { Qty: 0 } }],
    });
    added.flush(null);
    const deleted = await nextRequest(`${costCentre}/labors/82?module=QS`);
    expect(deleted.request.method).toBe('DELETE');
    deleted.flush(null);
    await vi.waitFor(() => expect(pop).toHaveBeenCalledOnce());
  });

  it('is not shown as missing if its rates could not be loaded', async () => {
    const page = await open();
    refuse(await nextRequest('module=QS'), 500);
    await vi.waitFor(() => expect(page.textContent).toContain('Items did not complete loading.'));
    expect(page.textContent).not.toContain('No items found.');
    [...page.querySelectorAll('ion-button')].find(({ textContent }) => textContent.includes('Try again'))!.click();
    await answerRates();
    await vi.waitFor(() => expect(page.querySelectorAll('item-row')).toHaveLength(3));
  });
});
