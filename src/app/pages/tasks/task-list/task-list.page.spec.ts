/*
 * Renders the task list for a job with two cost centres and compares the text of its groups when
 * folded, unfolded and filtered. The five stored tasks cover the cases of the grouping: no cost
 * centre as 0 and as null, two tasks in one centre, and one in another.
 */
import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { Job } from '../../../areas/projects/job';
import { Task } from '../../../areas/tasks/task';
import { TasksDBService } from '../../../areas/tasks/tasks-db.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { fromServer } from '../../../base/store/from-server';
import { TaskListPage } from './task-list.page';

it('shows the tasks by section and cost centre, and on request only those of the technician', async () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  const costCentre = (DepartmentName: string) => ({ DepartmentName });
  // The keys are ids: cost centre 5 is "Drains" and 12 is "Taps". Opening the page with 12 marks
  // "Taps" as current.
  const Sections = {
    1: { SectionName: 'Main', Departments: { 5: costCentre('Drains'), 12: costCentre('Taps') } },
  };
  const projectInfo = fromServer(Job, { Id: 4, Sections });
  TestBed.inject(NavParamsService).navParams = { projectInfo, costCenterID: 12 };
  const task = (TaskID: number | null, SectionDepartmentID: number | null, more: object = {}) =>
    fromServer(Task, {
      TaskID,
      SectionDepartmentID,
      ProjectNo: 4,
      Subject: `Task ${TaskID}`,
      AssignedEmployeeIDs: [7],
      SectionName: SectionDepartmentID ? 'Main' : '',
      StatusID: 2,
      Status: 'Pending',
      ...more,
    });
  // Stored out of order on purpose. The page has to sort by number, with the task that has none
  // after #33.
  await TestBed.inject(TasksDBService).store([
    task(null, 0),
    task(33, null),
    task(31, 12, { StatusID: 8 }),
    task(32, 12, { AssignedEmployeeIDs: [8], DueDate: '2025-02-03' }),
    task(34, 5),
  ]);
  const fixture = TestBed.createComponent(TaskListPage);
  // Called by hand, because this Ionic hook is fired by a router outlet and the test has none.
  await fixture.componentInstance.ionViewWillEnter();
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  // The first list on the page isn't a group of tasks and is skipped.
  const groups = () => [...page.querySelectorAll('ion-list')].slice(1).map(group => textsOf(group).join(' '));
  expect(groups()).toEqual(['Job Tasks', 'Drains', 'Taps (Current)']);
  for (const header of page.querySelectorAll<HTMLElement>('ion-list:not(:first-child) ion-item')) header.click();
  fixture.detectChanges();
  // "Created by you" introduces #32, which is assigned to employee 8 instead of the user, 7. It
  // doesn't belong to #31.
  expect(groups()).toEqual([
    'Job Tasks #33 Task 33 Pending, Assigned to: you Task null Pending, Assigned to: you',
    'Drains #34 Task 34 Pending, Assigned to: you',
    'Taps (Current) #31 Task 31 Created by you #32 Task 32 Pending, Due: 03 Feb 2025, Assigned to: None',
  ]);
  // The page flips its own flag and doesn't read `checked`. Afterwards #32 is gone, and its
  // heading with it.
  page.querySelector('ion-toggle')!.dispatchEvent(new CustomEvent('ionChange', { detail: { checked: false } }));
  await vi.waitFor(() => expect(groups()[2]).toBe('Taps (Current) #31 Task 31'));
});
