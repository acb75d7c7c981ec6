import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { Job } from '../../areas/projects/job';
import { Task } from '../../areas/tasks/task';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { NetworkService } from '../../base/device/network.service';
import { fromServer } from '../../base/store/from-server';
import { TaskListComponent } from './task-list.component';

const SAM = 7;
const DRAIN = 502;
const job = fromServer(Job, {
  Id: 1001,
  Sections: { 1: { Departments: { 501: { DepartmentName: 'Plumbing' }, [DRAIN]: { DepartmentName: 'Drain' } } } },
});
const task = (TaskID: number, StatusID: number, more: object = {}) =>
  fromServer(Task, {
    TaskID,
    Subject: `Task ${TaskID}`,
    StatusID,
    Status: 'Pending',
    SectionDepartmentID: DRAIN,
    ProjectNo: 1001,
    Quote: 0,
    AssignedEmployeeIDs: [SAM],
    ...more,
  });

const navigateForward = vi.fn();
let fixture: ComponentFixture<TaskListComponent>;

const find = (selector: string, text = '') =>
  [...fixture.nativeElement.querySelectorAll(selector)].find(({ textContent }) => textContent.includes(text))!;

it('shows what is still to be done on a cost centre, then what is done', async () => {
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: NetworkService, useValue: { isOnline$: of(false) } },
      { provide: NavController, useValue: { navigateForward } },
    ],
  });
  const ofOthers = { AssignedEmployeeIDs: [] };
  const elsewhere = { SectionDepartmentID: 501 };
  await TestBed.inject(TasksDBService).store(
    [task(12, 2), task(11, 0, ofOthers), task(14, 9), task(13, 7), task(15, 2, elsewhere), task(16, 2, { Quote: 1 })],
    true,
  );
  fixture = TestBed.createComponent(TaskListComponent);
  const told = vi.fn();
  fixture.componentInstance.tasksInfoChange.subscribe(told);
  for (const [name, value] of Object.entries({ projectInfo: job, costCenterID: DRAIN, tasksInfo: true }))
    fixture.componentRef.setInput(name, value);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith(false));
  await fixture.whenStable();
  expect(textsOf(fixture.nativeElement)).toEqual(['Drain tasks', '2', '+ NEW TASK', 'VIEW ALL TASKS']);

  find('ion-button + ion-button').click();
  await fixture.whenStable();
  const shown = textsOf(fixture.nativeElement).filter(text => /^#|Created|Completed/.test(text));
  expect(shown).toEqual(['Created by you', '#11 Task 11', '#12 Task 12', 'Completed', '#13 Task 13', '#14 Task 14']);

  find('ion-item', '#12').click();
  expect(navigateForward).toHaveBeenCalledWith('/task-details');
  expect(TestBed.inject(NavParamsService).navParams).toMatchObject({
    task: { tarVEXId: 12 },
    projectInfo: job,
    page: '/service-job-cards/502',
  });
});
