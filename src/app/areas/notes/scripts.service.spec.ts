import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { Job } from '../projects/job';
import { SalesProject } from '../sales/sales-project';
import { Task } from '../tasks/task';
import { Script } from './script';
import { ScriptField } from './script-field';
import { ScriptsFieldsService } from './scripts-fields.service';
import { ScriptSource, ScriptsService } from './scripts.service';

describe('ScriptsService', () => {
  let scriptsService: ScriptsService;
  const job = fromServer(Job, { Id: 7, CompanyId: 2, CustomerName: 'Tom & "$&" <b>' });
  const quote = Object.assign(fromServer(SalesProject, { Id: 8, CompanyId: 2 }), { isQuote: true });

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [withSqlite()] });
    scriptsService = TestBed.inject(ScriptsService);
  });

  const download = (...scripts: ServerRecord[]) =>
    scriptsService.updateAPIData(
      scripts.map(script => ({ CompanyId: 2, ScriptType: 1, DepartmentId: [7], ...script })),
      false,
      Script,
    );
  const names = async (source: ScriptSource) =>
    (await scriptsService.getScriptsWithValues(source)).map(({ scriptName }) => scriptName);

  it('offers the scripts of the kind of record, the department and the company', async () => {
    await download(
      { ScriptName: 'Job' },
      { ScriptName: 'Other department', DepartmentId: [70] },
      { ScriptName: 'Other company', CompanyId: 3 },
      { ScriptName: 'Quote', ScriptType: 0 },
      { ScriptName: 'Task', ScriptType: 4 },
    );
    const shared = vi.spyOn(TestBed.inject(ConfigService), 'isSharedDefaults').mockResolvedValue(false);
    expect(await names({ project: job })).toEqual(['Job', 'Other department']);
    expect(await names({ project: job, departmentId: 7 })).toEqual(['Job']);
    expect(await scriptsService.hasScripts({ project: job, departmentId: '8' })).toBe(false);
    expect(await names({ project: quote })).toEqual(['Quote']);
    expect(await names({ project: fromServer(Task, { CompanyID: 2 }) })).toEqual(['Task']);
    shared.mockResolvedValue(true);
    expect(await names({ project: job, departmentId: 7 })).toEqual(['Job', 'Other company']);
  });

  it('fills in what was typed as it was typed, into markup and into plain text', async () => {
    await download({ Script: '<div>Dear [customerName], [unknown]</div>Again: [customerName]' });
    await TestBed.inject(ScriptsFieldsService).updateAPIData([{ ScriptFieldName: 'customerName' }], false, ScriptField);
    const [{ script }] = await scriptsService.getScriptsWithValues({ project: job });
    const page = new DOMParser().parseFromString(script, 'text/html').body;
    expect(page.textContent).toBe('Dear Tom & "$&" <b>, [unknown]Again: Tom & "$&" <b>');
    expect(scriptsService.asPlainText(script)).toBe('Dear Tom & "$&" <b>, [unknown]\nAgain: Tom & "$&" <b>');
  });

  it('takes the customer from the page in Sales alone', async () => {
    await download({ Script: 'Dear [customerName]', ScriptType: 0 });
    await TestBed.inject(ScriptsFieldsService).updateAPIData([{ ScriptFieldName: 'customerName' }], false, ScriptField);
    const source = { project: quote, customer: fromServer(Customer, { GivenName: 'Ann', FamilyName: 'Lee' }) };
    const module = vi.spyOn(TestBed.inject(UserService), 'getCurrentModuleName').mockResolvedValue('SA');
    expect(await scriptsService.getScriptsWithValues(source)).toMatchObject([{ script: 'Dear Ann Lee' }]);
    module.mockResolvedValue('SE');
    expect(await scriptsService.getScriptsWithValues(source)).toMatchObject([{ script: 'Dear ' }]);
  });
});
