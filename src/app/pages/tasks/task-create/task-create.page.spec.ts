import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../../testing/server';
import { Job } from '../../../areas/projects/job';
import { TasksAPIService } from '../../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../../areas/tasks/tasks-db.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ConfigService } from '../../../base/server/config.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { TaskCreatePage } from './task-create.page';

it('makes one task of a double tap, once it has a title and somebody who does it', async () => {
  const back = vi.fn();
  const presentToast = vi.fn().mockResolvedValue(undefined);
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: ConfigService, useValue: { isSharedDefaults: async () => true, isMultiCompany: async () => false } },
      { provide: NavController, useValue: { pop: back } },
      { provide: TasksAPIService, useValue: { triggerSync: async () => {} } },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  Object.assign(TestBed.inject(UserService), { getUserName: async () => 'Sam' });
  const projectInfo = fromServer(Job, {
    Id: 4,
    CompanyId: 2,
    Sections: { 1: { SectionName: 'Main', Departments: { 501: { DepartmentName: 'Plumbing' } } } },
  });
  TestBed.inject(NavParamsService).navParams = { projectInfo, costCenterID: 501 };
  const fixture = TestBed.createComponent(TaskCreatePage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  await vi.waitFor(() => expect(page.querySelector('ion-chip')?.textContent).toContain('Sam'));
  const create = () => page.querySelector<HTMLElement>('ion-buttons[slot=end] ion-button')!.click();
  const tasks = TestBed.inject(TasksDBService);

  create();
  expect(presentToast).toHaveBeenLastCalledWith('Please fill all mandatory fields.', expect.anything());
  fixture.componentInstance['form'].controls.title.setValue('Order a hose');
  vi.spyOn(tasks, 'store').mockRejectedValueOnce(new Error('full'));
  create();
  await vi.waitFor(() =>
    expect(presentToast).toHaveBeenLastCalledWith('Something went wrong. Please try again later.', expect.anything()),
  );
  expect(back).not.toHaveBeenCalled();
  create();
  create();
  await vi.waitFor(() => expect(back).toHaveBeenCalledTimes(1));
  expect(await tasks.get()).toMatchObject([
    {
      subject: 'Order a hose',
      assignedEmpIDs: [7],
      projectID: 4,
      companyID: 2,
      sectionName: 'Main',
      sectionDepartmentID: 501,
      statusID: 2,
      projectType: 0,
      uploadStatus: 'needUpload',
      categoryId: null,
      emailNotification: 0,
    },
  ]);
});
