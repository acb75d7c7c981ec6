import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { withServer, nextRequest, refuse } from '../../../testing/server';
import { UserService } from '../server/user.service';
import { ClockOnOffRecord } from '../timesheet/clock-on-off-record';
import { ApiMessageDbService } from './api-message-db.service';
import { ApiMessageService } from './api-message.service';
import { MessageHandlersService } from './message-handlers.service';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

const clockOn = (clockOnTime: string) => Object.assign(new ClockOnOffRecord(), { clockOnTime });

let apiMessageService: ApiMessageService;
let messages: ApiMessageDbService;
let sender: TimeSheetAPIMessageService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  apiMessageService = TestBed.inject(ApiMessageService);
  messages = TestBed.inject(ApiMessageDbService);
  sender = TestBed.inject(TimeSheetAPIMessageService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

const nextBody = async () => (await nextRequest('/clockOnOff/?module=TS')).request.body;
const states = async () => (await messages.get()).map(({ backgroundSyncStatusTS }) => backgroundSyncStatusTS);

describe('TimeSheetAPIMessageService', () => {
  it('sends one after another in the order made', async () => {
    await apiMessageService.createMessage(['07:00', '12:00'].map(time => ({ entityObj: clockOn(time) })));
    const first = await nextRequest('/clockOnOff/?module=TS');
    expect(first.request.body).toEqual({ ClockOnTime: '07:00' });
    first.flush({});
    const second = await nextRequest('/clockOnOff/?module=TS');
    expect(second.request.body).toEqual({ ClockOnTime: '12:00' });
    second.flush({});
    await vi.waitFor(async () => expect(await states()).toEqual([]));
  });
});
