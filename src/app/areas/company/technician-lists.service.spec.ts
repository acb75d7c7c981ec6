import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { Companies } from '../../base/server/user';
import { fromServer } from '../../base/store/from-server';
import { Plant } from './plant';
import { PlantsService } from './plants.service';
import { SetupService } from './setup.service';
import { TechnicianFilter, TechnicianListsService } from './technician-lists.service';
import { TimesheetEmployee } from './timesheet-employee';
import { TimesheetEmployeesService } from './timesheet-employees.service';

const DRAINAGE = 103;

const person = (Id: number, Name: string, AssignedCompanies: number[], more = {}) =>
  fromServer(TimesheetEmployee, { Id, Name, AssignedCompanies, IsContractor: false, ...more });

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  await TestBed.inject(TimesheetEmployeesService).store([
    person(21, 'sam', [1]),
    person(22, 'Priya', [1, 2], { AssignedCostCentreIDs: [DRAINAGE] }),
    person(23, 'Ali', [3]),
    person(31, 'Digger Hire', [2], { IsContractor: true }),
  ]);
  await TestBed.inject(PlantsService).store([
    fromServer(Plant, { Id: 61, Name: 'Excavator', CompanyId: 1, AssignedCostCentreIDs: [DRAINAGE] }),
    fromServer(Plant, { Id: 62, Name: 'Camera', CompanyId: 3 }),
  ]);
  const assignedCompanies = [{ id: 1 }, { id: 2 }] as Companies['assignedCompanies'];
  vi.spyOn(TestBed.inject(SetupService), 'getMultiCompany').mockResolvedValue({
    defaultCompany: {},
    assignedCompanies,
  });
});

async function names(filter: TechnicianFilter, isShared = false): Promise<string[][]> {
  vi.spyOn(TestBed.inject(ConfigService), 'isSharedDefaults').mockResolvedValue(isShared);
  const { employees, contractors, plants } = await TestBed.inject(TechnicianListsService).getLists(filter);
  return [employees, contractors, plants].map(list => list.map(({ name }) => name));
}

it.each([
  ['those of the company, by name', { companyId: 1 }, false, [['Priya', 'sam'], [], ['Excavator']]],
  [
    'those of all the own companies for an activity that they share',
    { companyId: 1, isActivity: true },
    true,
    [['Priya', 'sam'], ['Digger Hire'], ['Camera', 'Excavator']],
  ],
  [
    'only those of the company for an activity that it doesn’t share',
    { companyId: 2, isActivity: true },
    false,
    [['Priya'], ['Digger Hire'], []],
  ],
  [
    'everybody but the user for the user’s own time',
    { companyId: 1, recordedBy: 21 },
    false,
    [['Priya'], [], ['Excavator']],
  ],
  ['those of a cost centre', { companyId: 1, setupCostCenterID: DRAINAGE }, false, [['Priya'], [], ['Excavator']]],
  [
    'the user, once',
    { companyId: 1, loggedInUser: person(21, 'sam', [1]) },
    false,
    [['Priya', 'sam'], [], ['Excavator']],
  ],
  [
    'the user of another company, too',
    { companyId: 2, loggedInUser: person(21, 'sam', [1]) },
    false,
    [['Priya', 'sam'], ['Digger Hire'], []],
  ],
])('lists %s', async (_, filter, isShared, expected) => expect(await names(filter, isShared)).toEqual(expected));
