import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { TimesheetEmployee } from '../../../areas/company/timesheet-employee';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { OtherTechniciansPage } from './other-technicians.page';

const entry = (startTime: string, endTime: string, sectionName = '') => ({
  startTime,
  endTime,
  sectionName,
  costCenterName: 'Drain',
});

it.each<[string, object, string[]]>([
  [
    'with their times, by the names that the phone knows',
    {
      scheduleView: true,
      otherTechnicians: { 'P. Nair-8': [entry('9:00', '10:30 am', 'Main'), entry('13:00', '14:00')], 'Jo-Ann-9': [] },
    },
    ['Priya Nair', '09:00 - 10:30', 'Main / Drain', '13:00 - 14:00', 'Drain', 'Jo-Ann'],
  ],
  [
    'by their names alone',
    { scheduleView: false, technicianNames: ['van Dyk', 'Zoe', 'Ann'] },
    ['Ann', 'Zoe', 'van Dyk'],
  ],
])('lists who else is on the job %s', async (_, navParams, expected) => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  await TestBed.inject(UserService).update({ isTime24: true });
  const priya = fromServer(TimesheetEmployee, { Id: 8, Name: 'Priya Nair' });
  await TestBed.inject(TimesheetEmployeesService).store([priya], true);
  Object.assign(TestBed.inject(NavParamsService), { navParams });
  const fixture = TestBed.createComponent(OtherTechniciansPage);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(textsOf(fixture.nativeElement.querySelector('ion-list'))).toEqual(expected));
});
