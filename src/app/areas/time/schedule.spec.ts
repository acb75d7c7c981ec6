import { fromServer } from '../../base/store/from-server';
import { Schedule } from './schedule';

const block = (hour: string, Hours: number, IsJobCard = false) => ({
  StartTime: `2024-03-05 ${hour}:00`,
  EndTime: `2024-03-05 ${hour}:45`,
  Hours,
  IsJobCard,
});

const schedule = (ScheduleType = 3) =>
  fromServer(Schedule, {
    Id: 5,
    AssociatedId: 70,
    ScheduleType,
    Blocks: [block('10', 1.5), block('08', 2), block('08', 3, true)],
    MaterialsUsed: [{ StockItemID: 9, Quantity: '2', StorageDeviceID: 1 }],
  });

describe('a schedule', () => {
  it('tells recorded from scheduled time and knows what was recorded as scheduled', () => {
    const { id, scheduleBlocks, jobcardBlocks } = schedule();
    expect(scheduleBlocks).toMatchObject([
      { isJobCard: false, scheduleId: id, associatedId: 70 },
      { isJobCard: true, id: jobcardBlocks[0].id },
    ]);
    expect(jobcardBlocks).toMatchObject([{ scheduleId: id, associatedId: 70 }]);
  });

  it('does not mark the scheduled blocks of an activity', () => {
    const { scheduleBlocks, jobcardBlocks } = schedule(4);
    expect(scheduleBlocks[1]).toMatchObject({ isJobCard: false, id: jobcardBlocks[0].id });
  });

  it('gives all its blocks its new id', () => {
    const copy = schedule();
    copy.setId('new');
    expect([...copy.scheduleBlocks, ...copy.jobcardBlocks].map(({ scheduleId }) => scheduleId)).toEqual(
      Array(3).fill('new'),
    );
  });

  it('adds up its hours and sorts its blocks', () => {
    const day = schedule();
    expect(day.getScheduleBlockHours()).toEqual({ scheduleHours: 3.5, jobHours: 3 });
    day.setScheduleBlocks(day.scheduleBlocks, true);
    expect(day.scheduleBlocks.map(({ startTimeHHmm }) => startTimeHHmm)).toEqual(['08:00', '10:00']);
  });

  it.each([
    ['as it was', '10:00'],
    ['as the office has changed it', '11:00'],
  ])('tells a visit from the travel that began with it, %s', (_, end) => {
    const times = (EndTime: string, isJobCard: boolean) => ({
      StartTime: '2024-03-05 08:00',
      EndTime: `2024-03-05 ${EndTime}`,
      IsJobCard: isJobCard,
    });
    const listed = (visitEnd: string) =>
      fromServer(Schedule, { Blocks: [times('08:30', false), times(visitEnd, false), times('08:30', true)] });
    const stored = listed('10:00');
    stored.jobcardBlocks[0].isTravel = true;
    stored.joinBlocks();
    const day = listed(end);
    day.keepIds(stored);
    expect(day.scheduleBlocks.map(({ id, isTravel }) => [id, isTravel])).toEqual(
      stored.scheduleBlocks.map(({ id, isTravel }) => [id, isTravel]),
    );
  });

  it('comes back from the store without what was open on a page', () => {
    const edited = schedule();
    edited.setDraft(true);
    edited.jobcardBlocks[0].hasChange = true;
    const restored = new Schedule(JSON.parse(JSON.stringify(edited)));
    expect(restored).toMatchObject({
      draft: true,
      materialUsed: [{ tarVEXId: 9, usedQty: 2, enterpriseQty: 2, storageDeviceId: 1 }],
      jobcardBlocks: [{ hours: 3, hasChange: false }],
    });
    expect(restored.jobcardBlocks[0].isValid()).toBe(true);
  });
});
