import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { TimesheetEmployee } from '../../../areas/company/timesheet-employee';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { Job } from '../../../areas/projects/job';
import { NetworkService } from '../../../base/device/network.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { CardTechniciansComponent } from './card-technicians.component';

const DAY = '2026-03-05';
const SAM = 21;

it.each([
  ['the others alone', ['Priya'], 'Priya', false],
  ['names that fit', ['P'.repeat(73), 'A'.repeat(72)], `${'A'.repeat(72)}, ${'P'.repeat(73)}`, false],
  ['names that do not', ['P'.repeat(73), 'A'.repeat(73)], `${'A'.repeat(73)}, ${'P'.repeat(72)}...`, true],
])('without a signal the card tells of %s', async (_, names, text, leadsToAll) => {
  const navigateForward = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: NetworkService, useValue: { isOnline$: of(false) } },
      { provide: NavController, useValue: { navigateForward } },
    ],
  });
  await TestBed.inject(UserService).update({ employeeId: SAM });
  const employees = ['Sam', ...names].map((Name, at) => fromServer(TimesheetEmployee, { Id: SAM + at, Name }));
  await TestBed.inject(TimesheetEmployeesService).store(employees);
  const technicians = employees.map(({ tarVEXId }) => tarVEXId);
  const fixture = TestBed.createComponent(CardTechniciansComponent);
  fixture.componentRef.setInput('projectInfo', fromServer(Job, { ProjectTechnicians: [{ date: DAY, technicians }] }));
  fixture.componentRef.setInput('currentDate', DAY);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(textsOf(fixture.nativeElement)).toContain(text));
  fixture.nativeElement.querySelector('ion-item').click();
  await fixture.whenStable();
  expect(navigateForward).toHaveBeenCalledTimes(Number(leadsToAll));
});
