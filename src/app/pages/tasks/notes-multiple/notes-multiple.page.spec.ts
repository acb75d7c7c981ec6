import { TestBed } from '@angular/core/testing';
import { textsOf } from '../../../../testing/texts-of';
import { Job } from '../../../areas/projects/job';
import { Schedule } from '../../../areas/time/schedule';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { fromServer } from '../../../base/store/from-server';
import { NotesMultiplePage } from './notes-multiple.page';

it.each([
  ['the first note', { CustomerNotes: '<b>Ring</b> twice', SiteNotes: 'Gate' }, 'Customer notes'],
  ['nothing where there is none', {}, undefined],
])('opens %s', (_, notes, open) => {
  const projectInfo = fromServer(Job, notes);
  TestBed.inject(NavParamsService).navParams = { projectInfo, schedule: new Schedule(), page: '/' };
  const fixture = TestBed.createComponent(NotesMultiplePage);
  fixture.componentInstance.ionViewWillEnter();
  fixture.detectChanges();
  const page: HTMLElement = fixture.nativeElement;
  expect(page.querySelector('ion-accordion-group')!.value).toBe(open);
  expect(textsOf(page.querySelector('ion-accordion-group')!)).toContain('No notes have been added.');
});
