import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { JobsService } from '../../../areas/projects/jobs.service';
import { Quote } from '../../../areas/projects/quote';
import { QuotesService } from '../../../areas/projects/quotes.service';
import { Schedule } from '../../../areas/time/schedule';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { SchedulesDbService } from '../../../areas/time/schedules-db.service';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { ChangedAmountService } from '../../../components/changed-amount/changed-amount.service';
import { QuoteConversionComponent } from './quote-conversion.component';

const DAY = '2026-03-05';
const presentToast = vi.fn();
const navigateForward = vi.fn();
const navigateRoot = vi.fn();

async function show(params: object, record: object = {}, isAllowed = true) {
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: ToastService, useValue: { presentToast } },
      { provide: NavController, useValue: { navigateForward, navigateRoot } },
    ],
  });
  vi.spyOn(TestBed.inject(TimesheetConfigService), 'getIsAllowQuoteToJobConversion').mockResolvedValue(isAllowed);
  const fixture = TestBed.createComponent(QuoteConversionComponent);
  fixture.componentRef.setInput('params', params);
  fixture.componentRef.setInput('quote', fromServer(Quote, { Id: 2001, CompanyId: 2, IsQuote: true, ...record }));
  fixture.autoDetectChanges();
  await fixture.whenStable();
  await vi.waitFor(() => expect(fixture.componentInstance['isAllowed']).toBe(isAllowed));
  await fixture.whenStable();
  return fixture;
}

const CONVERT = 'Convert this quote to a job';
const ARCHIVED = "This quote is archived or closed. You can't convert it to a job.";

it.each([
  ['accepted', { isCustomerAccepted: true }, {}, true, [CONVERT]],
  [
    'accepted without its order number',
    { isCustomerAccepted: true, isOrderNoRequired: true },
    {},
    true,
    [CONVERT, '* Requires order number'],
  ],
  [
    'accepted with it',
    { isCustomerAccepted: true, isOrderNoRequired: true, customerOrderNo: 'PO-1' },
    {},
    true,
    [CONVERT],
  ],
  ['not accepted', {}, {}, true, [CONVERT, '* Requires customer acceptance']],
  [
    'not even ordered',
    { isOrderNoRequired: true },
    {},
    true,
    [CONVERT, '* Requires customer acceptance and order number'],
  ],
  ['of a company that converts none', { isCustomerAccepted: true }, {}, false, []],
  ['closed, whatever the company does', { isCustomerAccepted: true }, { Closed: true }, false, [ARCHIVED]],
])('a quote that is %s', async (_, params, record, isAllowed, texts) => {
  const { nativeElement } = await show(params, record, isAllowed);
  expect(textsOf(nativeElement)).toEqual(texts);
  if (isAllowed) expect(nativeElement.querySelector('ion-toggle').disabled).toBe(!('isCustomerAccepted' in params));
});

it('doesn’t convert a quote without an order number, and sends the number if the quote isn’t converted', async () => {
  const { componentInstance: conversion } = await show({ isCustomerAccepted: true, isOrderNoRequired: true });
  const publish = vi.spyOn(TestBed.inject(EventService), 'publish');
  const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(false);
  await conversion['toggle'](true);
  expect(conversion.isOn).toBe(false);
  const { proceedHandler } = confirm.mock.calls[0][0];
  expect(proceedHandler!({ CustomerOrderNumber: ' ' })).toBe(false);
  expect(proceedHandler!({ CustomerOrderNumber: 'PO-77' })).toBe(true);
  // The billing page beneath takes over the order number.
  expect(TestBed.inject(NavParamsService).navParams).toMatchObject({ updatedCustomerOrderNo: 'PO-77' });
  conversion.sendOrderNo();
  conversion.sendOrderNo();
  expect(publish.mock.calls).toEqual([
    [expect.anything(), { entityObj: expect.objectContaining({ orderNo: 'PO-77', hasOrderNoChanged: true }) }],
  ]);
});

it('tells why it has not become a job, and leads to a choice if the new job has several cost centres', async () => {
  const { componentInstance: conversion } = await show({ isCustomerAccepted: true });
  const converting = vi.spyOn(TestBed.inject(ChangedAmountService), 'convert');
  converting.mockResolvedValueOnce({ success: false, message: 'The quote is being edited.' });
  await conversion.convert(DAY);
  expect(presentToast).toHaveBeenLastCalledWith('The quote is being edited.', expect.anything());
  expect(navigateRoot).not.toHaveBeenCalled();

  const schedule = { Id: 7001, ProjectId: 2001, AssociatedId: 21, ScheduleType: 2, Date: DAY };
  const [quotes, schedules] = [TestBed.inject(QuotesService), TestBed.inject(SchedulesDbService)];
  await quotes.store(conversion.quote as Quote);
  await schedules.store(fromServer(Schedule, schedule));
  const recording = TestBed.inject(ScheduleBlockTSService);
  const begun = { date: DAY, projectInfo: conversion.quote, schedule: { associatedId: 22, projectId: 2001 } };
  await recording.store(begun);
  const job = { Id: 3001, CompanyId: 2, Sections: { 1: { Departments: { 21: {}, 22: {} } } } };
  const Schedules = [{ ...schedule, ProjectId: 3001, ScheduleType: 3 }];
  converting.mockResolvedValueOnce({ success: true, message: '', job, Schedule: Schedules });
  conversion['navigateToJob'] = true;
  await conversion.convert(DAY);
  expect(navigateForward).toHaveBeenCalledWith('/service-job-overview');
  expect(TestBed.inject(NavParamsService).navParams).toMatchObject({ currentDate: DAY, returnPage: '/service-tabs' });
  expect(await TestBed.inject(JobsService).getBytarVEXId(3001)).toMatchObject({ isQuote: false });
  // Otherwise, the agenda would offer the work twice until the next refresh.
  expect(await schedules.get()).toMatchObject([{ projectId: 3001 }]);
  expect(await quotes.getBytarVEXId(2001)).toMatchObject({ closed: true });
  // Running work on another cost centre goes on in the new job.
  expect(await recording.getDbData()).toMatchObject({
    projectInfo: { tarVEXId: 3001 },
    schedule: { associatedId: 22, projectId: 3001, scheduleType: 3 },
  });
});
