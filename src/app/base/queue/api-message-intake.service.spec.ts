import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { withServer } from '../../../testing/server';
import { CostCenter } from '../../areas/sales/cost-center';
import { ClockOnOffRecord } from '../../areas/time/clock-on-off-record';
import { AppEventsService } from '../../shell/session/app-events.service';
import { EventService } from '../basics/event.service';
import { ToastService } from '../basics/toast.service';
import { NetworkService } from '../device/network.service';
import { DBConnectionService } from '../store/db-connection.service';
import { ApiMessageDbService } from './api-message-db.service';
import { ApiMessageIntakeService } from './api-message-intake.service';

describe('ApiMessageIntakeService', () => {
  let messages: ApiMessageDbService;
  let waiting: number[];

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [withServer(), { provide: NetworkService, useValue: { isOnline$: of(false) } }],
    });
    messages = TestBed.inject(ApiMessageDbService);
    waiting = [];
    TestBed.inject(EventService).events.MESSAGES_COUNTER.subscribe(count => waiting.push(count));
  });

  it('queues what a page publishes as it is when the page has done its work, not as it is changed later', async () => {
    TestBed.inject(AppEventsService).subscribe();
    const record = new ClockOnOffRecord();
    TestBed.inject(EventService).publish('EVENT_API_CREATE_MESSAGE', [{ entityObj: record }, { entityObj: {} }]);
    record.clockOnTime = '07:00';
    setTimeout(() => (record.clockOnTime = '08:00'));
    await vi.waitFor(() => expect(waiting).toEqual([2, 0]));
    expect((await messages.get()).map(({ body }) => body)).toEqual([{ ClockOnTime: '07:00' }]);
  });

  it.each([
    ['changes what the server knows', '12', false, 'patch'],
    ['makes what it doesn’t', '', false, 'post'],
    ['deletes, whatever it knows', 12, true, 'delete'],
  ])('%s', async (_, tarVEXId, isDeleteMsg, method) => {
    const populateObject = vi.spyOn(messages, 'populateObject');
    const entityObj = Object.assign(new CostCenter(), { getTarVEXId: () => tarVEXId });
    await TestBed.inject(ApiMessageIntakeService).updateAndProcessApiMessageConfs({ entityObj, isDeleteMsg });
    expect(populateObject.mock.lastCall?.[1]).toBe(method);
  });

  it('fails for whoever waits when a full phone can’t keep a change', async () => {
    vi.spyOn(TestBed.inject(DBConnectionService).dbRef!, 'executeSet').mockRejectedValue(new Error('disk is full'));
    const intake = TestBed.inject(ApiMessageIntakeService);
    const change = { entityObj: new ClockOnOffRecord() };
    await expect(intake.updateAndProcessApiMessageConfs(change)).rejects.toThrow('disk is full');
    expect(waiting).toEqual([1, 0]);
  });

  it('fails for a record that has no message class, once the rest is queued', async () => {
    const intake = TestBed.inject(ApiMessageIntakeService);
    const changes = [{ entityObj: {} }, { entityObj: new ClockOnOffRecord() }];
    await expect(intake.updateAndProcessApiMessageConfs(changes)).rejects.toThrow('message-classes.ts');
    expect(await messages.get()).toHaveLength(1);
  });

  it('has queued a change before it is stored, and tells the technician if there is no room', async () => {
    const toast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
    const intake = TestBed.inject(ApiMessageIntakeService);
    const change = { entityObj: new ClockOnOffRecord() };
    const store = vi.fn(async () => expect(await messages.get()).toHaveLength(1));
    expect(await intake.save(change, store)).toBe(true);
    expect(store).toHaveBeenCalled();

    expect(await intake.save([], () => Promise.reject(new Error('disk is full')))).toBe(false);
    expect(toast.mock.lastCall?.[0]).toContain('free space');
  });
});
