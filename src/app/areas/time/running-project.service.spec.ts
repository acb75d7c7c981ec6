import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { RunningProjectService } from './running-project.service';

it('keeps each card once that was left with changes, however often they take turns', async () => {
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  const service = TestBed.inject(RunningProjectService);
  const card = (associatedId: number) => ({
    date: '2026-03-05',
    projectInfo: { tarVEXId: 57 },
    schedule: { date: '2026-03-05', associatedId },
    scheduleBlockID: null,
  });
  for (const associatedId of [71, 72, 71, 72]) await service.keep(card(associatedId));
  expect(await service.get()).toEqual({ ...card(72), others: [card(71)] });
});
