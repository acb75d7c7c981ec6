import { TestBed } from '@angular/core/testing';
import { DateTimeService } from './date-time.service';
import { ErrorService } from './error.service';

describe('DateTimeService', () => {
  const reports = vi.fn();
  let dates: DateTimeService;

  beforeEach(() => {
    vi.stubEnv('TZ', 'Australia/Brisbane');
    vi.useFakeTimers({ now: new Date('2030-03-03T14:05:09.042+10:00'), toFake: ['Date'] });
    reports.mockClear();
    TestBed.configureTestingModule({
      providers: [{ provide: ErrorService, useValue: { errors: { ParameterIsFalsy: 'missing' }, throw: reports } }],
    });
    dates = TestBed.inject(DateTimeService);
  });

  it('writes the current instant in the forms that are stored and sent', () => {
    expect([
      dates.today(),
      dates.now(),
      dates.timeStamp(),
      dates.getFileTimeStamp(),
      dates.timeSubtractStamp(4),
    ]).toEqual([
      '2030-03-03',
      '2030-03-03T14:05:09+10:00',
      '2030-03-03 14:05:09.042+10:00',
      '20300303140509',
      '2030-02-27 14:05:09.042+10:00',
    ]);
  });

  it.each([
    ['2030-03-03', 'YYYY-MM-DD HH:mm', '2030-03-03 00:00'],
    ['2030-03-03 14:05', 'hh:mm a', '02:05 pm'],
    ['2030-03-03 04:05:09.5+00:00', 'YYYY-MM-DD HH:mm:ss.SSSZ', '2030-03-03 14:05:09.500+10:00'],
    ['2030-03-02T20:05:00-0500', 'Do MMMM YYYY', '3rd March 2030'],
    ['2030-03-03T04:05Z', 'HH:mm', '14:05'],
    ['2030-02-28 24:00', 'YYYY-MM-DD HH:mm', '2030-03-01 00:00'],
    ['2030-03-03 24:01', 'YYYY-MM-DD', 'Invalid date'],
    ['', 'YYYY-MM-DD', '2030-03-03'],
    ['01 Mar 2030', 'YYYY-MM-DD', 'Invalid date'],
    ['2030-02-29', 'YYYY-MM-DD', 'Invalid date'],
    ['2030-03-03 14:60', 'YYYY-MM-DD', 'Invalid date'],
    ['0000-00-00', 'DD MMMM YYYY', 'Invalid date'],
  ])('formats %s with %s as %s', (value, format, expected) => expect(dates.format(value, format)).toBe(expected));

  it('gives each day its ordinal', () => {
    const days = ['01', '02', '03', '04', '11', '12', '13', '21', '22', '23', '31'];
    expect(days.map(day => dates.formatFancyDate(`2030-01-${day}`).split(' ')[0])).toEqual([
      '1st',
      '2nd',
      '3rd',
      '4th',
      '11th',
      '12th',
      '13th',
      '21st',
      '22nd',
      '23rd',
      '31st',
    ]);
  });

  it('reads what was typed or picked', () => {
    expect(dates.convertToDBdateFormat('01 Mar 2030')).toBe('2030-03-01');
    expect(dates.convertToDBdateFormat('2030-03-01')).toBe('Invalid date');
    expect(dates.formatDateToIso('14:05', 'HH:mm')).toBe('2030-03-03T14:05:00+10:00');
    expect(dates.formatDateToIso('2030-03-04 14.05', 'YYYY-MM-DD HH:mm')).toBe('2030-03-04T14:05:00+10:00');
    expect(dates.setMinutesToDateTimeLocale(30, '2030-03-03T16:15:00+10:00')).toBe('2030-03-03T16:30:00+10:00');
    expect(dates.setMinutesToDateTimeLocale(30, '2030-03-03T06:15:00.000Z')).toBe('2030-03-03T16:30:00+10:00');
    expect(dates.formatDatePicker('')).toBeNull();
    expect(dates.getToupleFromDateTime('2030-03-03 14:05')).toEqual(['2030-03-03', '14:05']);
  });

  it.each([
    ['9:05', 'hh:mm a', '09:05 am'],
    ['12:30', 'hh:mm a', '12:30 pm'],
    ['00:15', 'hh:mm a', '12:15 am'],
    ['9:05 pm', 'HH:mm', '21:05'],
    ['12:15 am', 'HH:mm', '00:15'],
    ['14:05 ', 'hh:mm a', '14:05 '],
  ])('rewrites the time %s with %s as %s', (time, format, expected) =>
    expect(dates.formatTime(time, format)).toBe(expected),
  );

  it.each([
    ['2030-03-03 14:05', 'DateTime', '2030-03-03 14:05'],
    ['14:05', 'Time', '2030-03-01 14:05'],
    ['9:05', 'Neither', null],
    ['24:00', 'Time', '2030-03-01 24:00'],
    ['25:05', 'Neither', null],
    ['2030-03-03 14:05:00', 'Neither', null],
    ['2030-03-03', 'Neither', null],
  ])('takes %s for %s', (text, kind, joined) => {
    expect(dates.isDateTimeOrTime(text)).toBe(kind);
    expect(dates.convertDateAndTimeToDateTime('2030-03-01', text)).toBe(joined);
  });

  it.each([
    ['00:00:00', '00:07:30', 0.13],
    ['08:00', '09:20', 1.33],
    ['08:00', '09:30:00', 1.5],
    ['22:00', '24:00', 2],
    ['08:07:30', '08:00', -0.13],
  ])('counts the hours from %s to %s', (start, end, hours) =>
    expect(dates.recordedHours('2030-03-03', start, '2030-03-03', end)).toBe(hours),
  );

  it.each([
    ['2030-03-01 08:00:00', '2030-03-02 10:05:09', '26:05:09'],
    ['2030-03-01 08:00:00', '2030-03-01 08:00:45', '0:00:45'],
    ['2030-03-01 08:00:30', '2030-03-01 08:00:00', '-1:59:30'],
  ])('shows the clock from %s to %s', (start, end, clock) => expect(dates.recordedTime(start, end)).toBe(clock));

  it('counts whole units, truncated towards zero', () => {
    const [start, end] = ['2030-03-03 14:00:00', '2030-03-03 14:01:29'];
    expect([dates.getTimeDifference(start, end), dates.getTimeDifference(end, start)]).toEqual([1, -1]);
    expect(dates.getTimeDifference(start, end, 'seconds')).toBe(89);
  });

  it('accepts a date only as the date picker writes it', () => {
    const texts = ['03 Mar 2030', '3 Mar 2030', '03 March 2030', '03 Mrz 2030', '31 Feb 2030'];
    expect(texts.map(text => dates.isValidTime(text, 'DD MMM YYYY'))).toEqual([true, false, false, false, false]);
  });

  it('says no to every question about a missing date', () => {
    vi.setSystemTime(new Date('2030-03-03T00:00'));
    expect(dates.isMidnight('2030-03-03')).toBe(true);
    expect([dates.isMidnight(''), dates.isOnSameDay('2030-03-03', null)]).toEqual([false, false]);
    expect([dates.isSameOrBefore(null, '2030-03-04'), dates.isSameOrBefore('2030-03-02', '')]).toEqual([false, false]);
  });

  it('logs a missing argument, also an amount of 0, and returns no date', () => {
    expect(dates.addToIso(0, 'minutes', '2030-03-03')).toBeUndefined();
    expect(dates.recordedHours('2030-03-03', '', '2030-03-03', '09:00')).toBeUndefined();
    expect(reports.mock.calls).toEqual([
      ['missing', { parameters: { amount: 0 } }],
      ['missing', { parameters: { startDate: '2030-03-03', startTime: '', endDate: '2030-03-03', endTime: '09:00' } }],
    ]);
    expect(dates.addToIso(5)).toBeNull();
    expect(reports).toHaveBeenCalledTimes(2);
  });

  it.each([
    ['Sunday', '2030-03-03', '2030-02-24', '2030-03-02'],
    ['Monday', '2030-03-04', '2030-03-03', '2030-03-09'],
    ['Wednesday', '2030-03-06', '2030-03-03', '2030-03-09'],
    ['Saturday', '2030-03-09', '2030-03-03', '2030-03-09'],
  ])('bounds the week on a %s', (_, today, sunday, saturday) => {
    vi.setSystemTime(new Date(`${today}T08:00`));
    expect([dates.getFirstSundayOfTheWeek(), dates.getLastSaturdayOfTheWeek()]).toEqual([sunday, saturday]);
  });

  it.each([
    ['Australia/Brisbane', '2030-02-27', ['2030-02-27', '2030-02-28', '2030-03-01', '2030-03-02']],
    ['Australia/Brisbane', '2030-03-02', ['2030-03-02']],
    ['Australia/Brisbane', '2030-03-03', []],
    ['Australia/Brisbane', 'tomorrow', []],
  ])('lists the days in %s from %s', (zone, start, days) => {
    vi.stubEnv('TZ', zone);
    expect(dates.getBetweenDates(start, '2030-03-02')).toEqual(days);
  });

  // The clocks change on the second day of each list. In Cairo that happens at midnight, so that the day has no 00:00.
  it.each([
    ['Africa/Cairo', ['2024-04-25', '2024-04-26', '2024-04-27']],
    ['Europe/Berlin', ['2024-03-30', '2024-03-31', '2024-04-01']],
    ['America/New_York', ['2024-11-02', '2024-11-03', '2024-11-04']],
  ])('steps by calendar days over a clock change in %s', (zone, days) => {
    vi.stubEnv('TZ', zone);
    expect(dates.getBetweenDates(days[0], days[2])).toEqual(days);
    expect(dates.getNextDayOf(days[0])).toBe(days[1]);
    expect(dates.getNextDayMidnight(days[1])).toBe(days[2]);
    expect(dates.isOnSameDay(`${days[1]} 01:00`, `${days[1]} 23:59`)).toBe(true);
    vi.setSystemTime(new Date(`${days[1]}T12:00`));
    expect(['00:15', '02:15'].map(time => dates.formatTime(time, 'HH:mm'))).toEqual(['00:15', '02:15']);
  });
});
