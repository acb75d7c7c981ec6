import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormGroup } from '@angular/forms';
import { By } from '@angular/platform-browser';
import { NavController } from '@ionic/angular/nav-controller';
import { Fate, Field } from '../../../../testing/field';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { CommonService } from '../../../base/server/common.service';
import { CostCentreFormComponent } from '../../../components/cost-centre/cost-centre-form.component';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { CostCentreItemsPage } from './cost-centre-items.page';
import { OpenCostCentreService } from './open-cost-centre.service';

const QUOTE = 2001;
const OFFICE = { DepartmentNotes: 'Drain ready<br>Ring first', ItemTaxRateID: 2, LabourTaxRateID: 2 };

@Component({
  template: '<app-cost-centre />',
  imports: [CostCentreItemsPage],
  providers: [FormatCurrencyPipe, OpenCostCentreService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class Tabs {}

/** A cost centre as the phone has it from this morning. The office writes into it from then on. */
async function open() {
  const field = new Field();
  field.start();
  await field.logIn();
  const pop = vi.spyOn(TestBed.inject(NavController), 'pop').mockResolvedValue(true);
  vi.spyOn(TestBed.inject(CommonService), 'isMobileAPIVersionGTE').mockResolvedValue(true);
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(false);
  const department = () => {
    const quote = field.tenant.state.quotes.find(({ Id }) => Id === QUOTE)!;
    return quote['Sections'][Object.keys(quote['Sections'])[0]].Departments[20011];
  };
  Object.assign(department(), { DepartmentName: 'Hot water', DepartmentNotes: 'Drain ready' });
  const projectInfo = await TestBed.inject(TimesheetProjectsAPIService).getProject(0, QUOTE, true);
  const [selectedSection] = projectInfo!.sections;
  const [selectedCostCentre] = selectedSection.costCenters;
  TestBed.inject(NavParamsService).navParams = { projectInfo, selectedSection, selectedCostCentre };
  const fixture = TestBed.createComponent(Tabs);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const find = () => fixture.debugElement.query(By.directive(CostCentreFormComponent));
  await vi.waitFor(() => expect(find()).toBeTruthy());
  const form: FormGroup = find().componentInstance.form;
  return {
    confirm,
    department,
    field,
    page,
    pop,
    type(name: string, value: string) {
      form.get(name)!.markAsDirty();
      form.get(name)!.setValue(value);
    },
    async typeDiscount(percent: string) {
      page.querySelector<HTMLElement>('cost-centre-totals ion-button')!.click();
      await field.rest();
      const rate = page.querySelector<HTMLInputElement>('[formcontrolname=rate] input')!;
      rate.value = percent;
      rate.dispatchEvent(new Event('input', { bubbles: true }));
      return rate;
    },
    goBack: async () => {
      fixture.debugElement.query(By.css('ion-header')).triggerEventHandler('back');
      await field.rest();
    },
    done: async () => {
      fixture.debugElement.query(By.css('ion-header [appPreventDoubleClick]')).triggerEventHandler('throttledClick');
      await field.rest();
    },
    sent: () => field.tenant.requests.filter(({ method }) => method === 'PATCH').map(({ body }) => body),
  };
}

it('a new name is sent alone and doesn’t overwrite what the office has changed', async () => {
  const { department, done, pop, sent, type } = await open();
  Object.assign(department(), OFFICE);
  type('heading', 'Heat pump');
  await done();
  expect(pop).toHaveBeenCalledOnce();
  expect(sent()).toEqual([{ Name: 'Heat pump' }]);
  expect(department()).toMatchObject({ ...OFFICE, DepartmentName: 'Heat pump' });
});

it.each<[string, Fate?]>([
  ['at once'],
  ['after a try that never arrived', 'lost'],
  ['after a try whose answer got lost', 'answer lost'],
])('a description keeps what the office has added to it %s', async (_, fate) => {
  const { confirm, department, done, field, pop, type } = await open();
  Object.assign(department(), OFFICE);
  type('heading', 'Heat pump');
  type('description', 'Drain ready, tray too');
  if (fate) {
    field.fates = [fate];
    await done();
    expect([confirm, pop].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
    type('heading', 'Hot water');
  }
  await done();
  expect(pop).toHaveBeenCalledOnce();
  expect(department()).toMatchObject({
    ...OFFICE,
    DepartmentName: fate ? 'Hot water' : 'Heat pump',
    DepartmentNotes: 'Drain ready, tray too<div>Ring first</div>',
  });
});

it('a description that is sent again doesn’t overwrite the name that the office has changed since', async () => {
  const { department, done, field, sent, type } = await open();
  type('description', 'Drain ready, tray too');
  field.fates = ['lost'];
  await done();
  department().DepartmentName = 'Heat pump';
  await done();
  expect(sent().at(-1)).toEqual({ Description: 'Drain ready, tray too' });
  expect(department().DepartmentName).toBe('Heat pump');
});

it('a typed discount counts without "Update", and the page stays if the server refuses it', async () => {
  const { confirm, done, field, pop, sent, typeDiscount } = await open();
  const rate = await typeDiscount('15');
  field.fates = [500];
  await done();
  expect([confirm, pop].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  expect([rate.isConnected, rate.value]).toEqual([true, '15']);
  await done();
  expect(pop).toHaveBeenCalledOnce();
  expect(sent()).toEqual([{ DiscountFee: 15 }]);
  const shown = { selectedCostCentre: { totals: { discountFeePercentage: 15 } } };
  expect(TestBed.inject(NavParamsService).navParams).toMatchObject(shown);
});

it('the phone’s back button asks before it leaves a typed discount behind', async () => {
  const { confirm, goBack, pop, typeDiscount } = await open();
  await typeDiscount('15');
  await goBack();
  expect([confirm, pop].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  confirm.mockResolvedValue(true);
  await goBack();
  expect(pop).toHaveBeenCalledOnce();
});
