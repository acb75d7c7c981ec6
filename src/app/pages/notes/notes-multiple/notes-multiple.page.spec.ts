import { TestBed } from '@angular/core/testing';
import { textsOf } from '../../../../testing/texts-of';
import { Job } from '../../../areas/projects/job';
import { Schedule } from '../../../areas/time/schedule';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { fromServer } from '../../../base/store/from-server';
import { NotesMultiplePage } from './notes-multiple.page';

const TITLES = ['Job notes', 'Cost centre notes', 'Customer notes', 'Site notes', 'Schedule notes'];

it.each([
  ['the first note', { CustomerNotes: '<b>Ring</b>', SiteNotes: 'Gate' }, TITLES.toSpliced(3, 0, 'Ring')],
  ['nothing if there is none', {}, TITLES],
])('opens %s, and one at a time', (_, notes, shown) => {
  TestBed.inject(NavParamsService).navParams = {
    projectInfo: fromServer(Job, notes),
    schedule: new Schedule(),
    page: '/',
  };
  const fixture = TestBed.createComponent(NotesMultiplePage);
  fixture.componentInstance.ionViewWillEnter();
  fixture.detectChanges();
  const list: HTMLElement = fixture.nativeElement.querySelector('ion-list');
  expect(textsOf(list)).toEqual(shown);
  list.querySelector('ion-item')!.click();
  fixture.detectChanges();
  expect(textsOf(list)).toEqual(TITLES.toSpliced(1, 0, 'No notes have been added.'));
});
