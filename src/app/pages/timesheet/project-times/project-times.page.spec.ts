import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { ProjectTimesPage } from './project-times.page';

it('keeps refreshes from writing over what is edited, whatever led there', () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  TestBed.createComponent(ProjectTimesPage);
  expect(TestBed.inject(AgendaRefreshService).isAnyJobCardOpened).toBe(true);
});
