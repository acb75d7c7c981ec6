import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer, withoutLoader } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { Job } from '../../../areas/projects/job';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { fromServer } from '../../../base/store/from-server';
import { SiteHistoryPage } from './site-history.page';

it('adds page after page, and asks again for one that did not come', async () => {
  const presentToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [withServer(), withoutLoader, { provide: ToastService, useValue: { presentToast } }],
  });
  TestBed.inject(NavParamsService).navParams = { projectInfo: fromServer(Job, { Id: 4, CompanyId: 2, SiteID: 507 }) };
  const fixture = TestBed.createComponent(SiteHistoryPage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const next = (loadPage: number) =>
    nextRequest(`companies/2/siteWorkNotesHistory/?siteId=507&loadPage=${loadPage}&module=SE`);
  const more = async () => {
    const button = page.querySelector<HTMLButtonElement>('ion-content > div > ion-button')!;
    await vi.waitFor(() => expect(button.disabled).toBe(false));
    button.click();
  };
  const visits = () => [...page.querySelectorAll('ion-list')].slice(1).map(textsOf);

  const visit = { JobID: 9, JobName: '', Department: 'Drains', ScheduleDate: '2025-02-03', Employee: 'Priya' };
  (await next(1)).flush([
    { ...visit, WorkCompletedNotes: '<b>New</b> pump', TechnicianNotes: null, EmployeeMobile: '0491' },
    { ...visit, WorkCompletedNotes: '', TechnicianNotes: '' },
  ]);
  await vi.waitFor(() =>
    expect(visits()).toEqual([
      ['2025-02-03', 'Job #9', 'Drains', 'Work Completed Notes', 'New', 'pump', 'Technician', 'Priya', 'Mobile'],
      ['2025-02-03', 'Job #9', 'Drains', 'Work Completed Notes', 'Technician Notes', 'Technician', 'Priya'],
    ]),
  );
  await more();
  refuse(await next(2), 500);
  await vi.waitFor(() => expect(presentToast).toHaveBeenCalledTimes(1));
  await more();
  (await next(2)).flush([]);
  await vi.waitFor(() => expect(presentToast).toHaveBeenLastCalledWith('No more site history.'));
  expect(visits()).toHaveLength(2);
});
