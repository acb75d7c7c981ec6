import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { Job } from '../../areas/projects/job';
import { SalesProject } from '../../areas/sales/sales-project';
import { formatDate } from '../../base/basics/dates';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ListTimelineItemComponent } from './list-timeline-item.component';

const TODAY = formatDate();
const WALSH = {
  tarVEXId: 4,
  customerName: 'Walsh',
  siteName: 'Cottage',
  address: '8 Jacaranda Street',
  startTime: '07:30',
  endTime: '09:30',
  project: fromServer(Job, { Id: 4 }),
};
const archived = fromServer(Job, { Id: 4, Stage: 6 });

const TIMES = '07:30 - 09:30';
const PLACE = ['Walsh', 'Cottage', '8 Jacaranda Street'];

it.each([
  [
    'a job of today can be recorded',
    WALSH,
    TODAY,
    [TIMES, 'Job #4', ...PLACE],
    ['Start, Job #4', 'Map, Job #4', 'Contacts, Job #4', 'open'],
  ],
  [
    'a job of another day can’t be recorded',
    WALSH,
    '2026-01-02',
    [TIMES, 'Job #4', ...PLACE],
    ['Map, Job #4', 'Contacts, Job #4', 'open'],
  ],
  [
    'a recording can be ended on another day, too',
    { ...WALSH, isRecordingOn: true },
    '2026-01-02',
    [],
    ['Stop, Job #4', 'Map, Job #4', 'Contacts, Job #4', 'open'],
  ],
  [
    'an archived job only shows where to go',
    { ...WALSH, project: archived },
    TODAY,
    [],
    ['Map, Job #4', 'Contacts, Job #4'],
  ],
  [
    'a job that is due has no hours, and nothing is said twice',
    {
      ...WALSH,
      startTime: undefined,
      siteName: '8 Jacaranda',
      project: fromServer(Job, { DueDate: '2026-03-05', IsQuote: true }),
    },
    TODAY,
    ['Due 05/03/2026', 'Quote #4', 'Walsh', '8 Jacaranda Street'],
    [],
  ],
  [
    'an activity has no place',
    { ...WALSH, tarVEXId: null, activityName: 'Training', customerName: '', siteName: '', address: '' },
    TODAY,
    [TIMES, 'Activity', 'Training'],
    ['Start, Training', 'open'],
  ],
  [
    'Sales presents no job without options',
    { ...WALSH, address: '', project: fromServer(SalesProject, {}) },
    TODAY,
    [],
    ['Contacts, Job #4', 'open'],
  ],
])('%s', async (_, item, currentDate, texts, buttons) => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService, { provide: NavController, useValue: {} }] });
  await TestBed.inject(UserService).update({ isTime24: true });
  const fixture = TestBed.createComponent(ListTimelineItemComponent);
  fixture.componentRef.setInput('item', item);
  fixture.componentRef.setInput('module', item.project instanceof SalesProject ? 'SA' : 'TS');
  fixture.componentRef.setInput('currentDate', currentDate);
  await fixture.componentInstance.ngOnChanges();
  fixture.detectChanges();
  const enabled = [...fixture.nativeElement.querySelectorAll('button')].filter(({ disabled }) => !disabled);
  if (texts.length) expect(textsOf(fixture.nativeElement)).toEqual(texts);
  if (buttons.length) expect(enabled.map(button => button.getAttribute('aria-label') ?? 'open')).toEqual(buttons);
});
