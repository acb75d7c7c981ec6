import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { User } from '../../base/server/user';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectStatus } from '../company/project-status';
import { ProjectStatusService } from '../company/project-status.service';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { Job } from '../projects/job';
import { SalesProject } from '../sales/sales-project';
import { Task } from '../tasks/task';
import { ScriptField } from './script-field';
import { ScriptsFieldsService } from './scripts-fields.service';

describe('the fields of scripts', () => {
  let scriptsFieldsService: ScriptsFieldsService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [withSqlite()] });
    scriptsFieldsService = TestBed.inject(ScriptsFieldsService);
  });

  /** The script as the technician gets it; the office has set up every field in it. */
  async function fill(script: string, record: SalesProject | Job | Task, more: Partial<Sources> = {}) {
    const { customer = null, site = null, user = null } = more;
    const names = Array.from(script.matchAll(/\[(.+?)\]/g), ([, ScriptFieldName]) => ({ ScriptFieldName }));
    await scriptsFieldsService.updateAPIData(names, false, ScriptField);
    const values = await scriptsFieldsService.generateFieldValues(customer, site, user, record);
    return values.reduce((text, { name, value }) => text.replace(name, () => value), script);
  }
  interface Sources {
    customer: Customer;
    site: Site;
    user: User;
  }
  const quote = (record: ServerRecord, isQuote = true) => Object.assign(fromServer(SalesProject, record), { isQuote });

  it('tell of a quote, its customer and its site', async () => {
    const Address = { Address: '8 Hill Road', State: 'QLD', PostalCode: '4005' };
    const customer = fromServer(Customer, { GivenName: 'Ann', FamilyName: 'Lee', Address });
    const site = fromServer(Site, { Name: 'Shed', WorkPhone: '07 5550 0199' });
    const script =
      '[customerName], [customerFullAddress]; [siteName] [sitePhone]; [quoteNo]=[projectNo] [customerName]';
    expect(await fill(script, quote({ Id: 12 }), { customer, site })).toBe(
      'Ann Lee, 8 Hill Road  QLD 4005; Shed 07 5550 0199; 12=12 Ann Lee',
    );
    expect(await fill(script, quote({ Id: 12 }, false))).toBe(', ;  ; =12 ');
  });

  it('tell of a job by itself, its status by name', async () => {
    await TestBed.inject(ProjectStatusService).updateAPIData([{ ID: 2, Name: 'In progress' }], false, ProjectStatus);
    const job = fromServer(Job, { Id: 7, RequestNo: 'Leak', Status: 2, CustomerName: 'Acme', SiteAddress: '1 Bay St' });
    const script = '[projectNo] [projectName] [projectStatus] [customerName] [siteFullAddress] [quoteNo]';
    expect(await fill(script, job)).toBe('7 Leak In progress Acme 1 Bay St ');
    expect(await fill(script, new Task())).toBe('     ');
  });

  it('tell of the user and the company of the record, and leave what nobody knows', async () => {
    const user = { name: 'Sam', assignedCompanies: [{ id: 2, name: 'Gas & Heat' }] } as User;
    const script = '[loggedEmployeeName] of [companyName]; [constructor]';
    expect(await fill(script, quote({ CompanyId: 2 }), { user })).toBe('Sam of Gas & Heat; [constructor]');
    expect(await fill(script, quote({ CompanyId: 3 }), { user })).toBe('Sam of ; [constructor]');
    expect(await fill(script, quote({ CompanyId: 2 }))).toBe(script);
  });

  it('give today’s date, month and year', async () => {
    vi.useFakeTimers({ now: new Date(2030, 2, 5), toFake: ['Date'] });
    expect(await fill('[todayDate] [currentMonth] [currentMonthText] [currentYear]', new Task())).toBe(
      '05/03/2030 03 March 2030',
    );
  });

  it('are those read before if the table can’t be read', async () => {
    await fill('[projectNo]', quote({ Id: 1 }));
    vi.spyOn(scriptsFieldsService.dbService, 'select').mockRejectedValue(new Error('locked'));
    expect(await scriptsFieldsService.generateFieldValues(null, null, null, quote({ Id: 5 }))).toEqual([
      { name: /\[projectNo\]/g, value: '5' },
    ]);
  });
});
