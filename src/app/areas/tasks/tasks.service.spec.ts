import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { PENDING_STATUS_ID, TasksService } from './tasks.service';

it('names the statuses of tasks in the language of the moment', () => {
  const tasksService = TestBed.inject(TasksService);
  const translate = TestBed.inject(TranslateService);
  expect(tasksService.Statuses[PENDING_STATUS_ID]).toEqual({ id: PENDING_STATUS_ID, status: 'Pending' });
  translate.setTranslation('de_DE', { Closed: 'Geschlossen' });
  translate.use('de_DE');
  const closed = tasksService.Statuses.filter(({ id }) => tasksService.isClosedStatus(id));
  expect(closed.map(({ status }) => status)).toEqual(['Closed Behind', 'Geschlossen', 'Closed Ahead']);
});
