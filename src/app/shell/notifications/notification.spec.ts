import { Notification, describe as describeCard, getModules, getModulesOfTap } from './notification';

const about = (project: 'Job' | 'Quote' | 'Activity', type?: 'project' | 'service'): Notification => ({
  type: project === 'Activity' ? 'ActivityScheduled' : 'ProjectScheduled',
  titleText: '',
  time: '',
  data: { project, type },
});

it.each([
  // The modules that a tap opens for a user of Sales, Timesheet, Service and Stock, and those that the menu offers.
  ['a service job', about('Job', 'service'), ['SA', 'TS', 'SE', '', 'SA TS SE']],
  ['a project job', about('Job', 'project'), ['TS SE', 'TS', 'SE', '', 'TS SE']],
  ['a service quote', about('Quote', 'service'), ['SA', 'TS', 'SE', '', 'SA TS']],
  ['a project quote', about('Quote', 'project'), ['TS', 'TS', 'SE', 'TS', 'TS']],
  ['another quote', about('Quote'), ['', '', '', '', '']],
  ['an activity', about('Activity'), ['TS SE', 'TS', 'SE', 'SE', 'TS SE']],
  ['a job that is gone', { ...about('Job'), type: 'ProjectScheduleDeleted' }, ['', '', '', '', 'SA TS SE']],
])('leads to the modules that show %s', (_, notification, expected) => {
  const modules = (['defaultSales', 'defaultTimesheet', 'defaultService', 'defaultStock'] as const).map(module =>
    getModulesOfTap(notification, module),
  );
  expect([...modules, getModules(notification)].map(codes => codes.join(' '))).toEqual(expected);
});

it('begins the card of a deleted visit with a name instead of a time', () => {
  const data = { project: 'Job' as const, customerName: 'Ann', projectName: 'Taps', scheduleTime: '8 am' };
  const card = (type: string, companyName?: string) => {
    const { heading, lines } = describeCard({ type, titleText: '', time: '', data: { ...data, companyName } })!;
    return [heading, ...lines];
  };
  expect(card('ProjectScheduled')).toEqual(['8 am', 'Ann', 'Taps']);
  expect(card('ProjectScheduleDeleted')).toEqual(['Ann', 'Taps']);
  expect(card('ProjectScheduleDeleted', 'Riverbend Gas')).toEqual([undefined, 'Ann', 'Taps']);
});
