import { TestBed } from '@angular/core/testing';
import { withServer, withoutLoader } from '../../../../testing/server';
import { Job } from '../../../areas/projects/job';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { Schedule } from '../../../areas/time/schedule';
import { SchedulesDbService } from '../../../areas/time/schedules-db.service';
import { fromServer } from '../../../base/store/from-server';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { ProjectTimesPage } from './project-times.page';

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [withServer(), withoutLoader] });
});

it('keeps refreshes from writing over what is edited, whatever led there', () => {
  TestBed.createComponent(ProjectTimesPage);
  expect(TestBed.inject(AgendaRefreshService).isAnyJobCardOpened).toBe(true);
});

it('shows the time that the office has put into a day, which would be lost with the next submit', async () => {
  const refresh = TestBed.inject(AgendaRefreshService);
  const ofOffice = (Date: string) =>
    fromServer(Schedule, {
      Id: 900,
      Date,
      ProjectId: 57,
      AssociatedId: 71,
      ScheduleType: 3,
      Blocks: [{ StartTime: `${Date} 08:00`, EndTime: `${Date} 10:00`, IsJobCard: true }],
    });
  vi.spyOn(refresh, 'updateServiceSchedule').mockImplementation(async date => {
    if (!refresh.isAnyJobCardOpened) await TestBed.inject(SchedulesDbService).store([ofOffice(date)]);
    return true;
  });
  const page = TestBed.createComponent(ProjectTimesPage);
  const times = page.debugElement.injector.get(ProjectTimes);
  times.projectInfo = fromServer(Job, { Id: 57, CompanyId: 2 });
  await page.componentInstance['changeDate']('03 Mar 2026');
  expect(times.schedules).toMatchObject([{ date: '2026-03-03', jobcardBlocks: [{ endTimeHHmm: '10:00' }] }]);
  expect(refresh.isAnyJobCardOpened).toBe(true);
});
