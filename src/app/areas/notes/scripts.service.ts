import { Injectable, inject } from '@angular/core';
import { CommonService } from '../../base/server/common.service';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { ProjectTS } from '../projects/project-ts';
import { SalesProject } from '../sales/sales-project';
import { Task } from '../tasks/task';
import { Script } from './script';
import { ScriptsFieldsService } from './scripts-fields.service';

/** What is shown of a script and what it inserts. */
export type OfferedScript = Pick<Script, 'scriptName' | 'script'>;

/** Whose scripts are offered, and what fills their fields. */
export interface ScriptSource {
  project?: SalesProject | ProjectTS | Task | null;
  /**
   * The cost centre for which the note is written, by its id in the company's setup. Without one, the scripts of all
   * are offered.
   */
  departmentId?: number | string | null;
  /** The customer and the site of a project in Sales, which doesn't name them itself. */
  customer?: Customer | null;
  site?: Site | null;
  /**
   * Scripts that came with a record, for example with an invoice. They are offered unchanged, instead of those of the
   * project.
   */
  inputScripts?: OfferedScript[];
}

const OF_QUOTES = 0;
const OF_JOBS = 1;
const OF_TASKS = 4;

/** Texts that the office has written for the notes of technicians. */
@Injectable({ providedIn: 'root' })
export class ScriptsService extends TableService<Script> {
  private readonly commonService = inject(CommonService);
  private readonly configService = inject(ConfigService);
  private readonly scriptsFieldsService = inject(ScriptsFieldsService);
  private readonly userService = inject(UserService);

  readonly DB_KEY = 'Scripts';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'scriptType', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Script {
    return new Script(record);
  }

  async hasScripts(source: ScriptSource): Promise<boolean> {
    return !!source.inputScripts?.length || (await this.getScripts(source)).length > 0;
  }

  /** The scripts as they are inserted, with their fields filled in. */
  async getScriptsWithValues(source: ScriptSource): Promise<OfferedScript[]> {
    if (source.inputScripts?.length) return source.inputScripts;
    const scripts = await this.getScripts(source);
    if (!scripts.length) return [];
    const isSales = (await this.userService.getCurrentModuleName()) === 'SA';
    const { customer = null, site = null } = isSales ? source : {};
    const user = (await this.userService.get()) ?? null;
    const values = await this.scriptsFieldsService.generateFieldValues(customer, site, user, source.project!);
    return scripts.map(({ scriptName, script }) => ({
      scriptName,
      script: values.reduce(
        (text, { name, value }) => text.replace(name, () => this.commonService.makeHtmlSafeTextWithNewLines(value)),
        script,
      ),
    }));
  }

  /** A script for a note that takes no markup. */
  asPlainText(script: string): string {
    const text = this.commonService.convertHtml2text(script);
    return new DOMParser().parseFromString(text, 'text/html').body.textContent;
  }

  private async getScripts({ project, departmentId }: ScriptSource): Promise<Script[]> {
    if (!project) return [];
    const scripts = await this.getScriptsByType(scriptTypeOf(project), project.getCompanyId());
    return departmentId
      ? scripts.filter(({ departmentIds }) => departmentIds.map(String).includes(`${departmentId}`))
      : scripts;
  }

  private async getScriptsByType(scriptType: number, companyId: number | null): Promise<Script[]> {
    try {
      const isShared = await this.configService.isSharedDefaults();
      return await this.get({ filters: isShared ? { scriptType } : { scriptType, companyId } });
    } catch (error) {
      this.logService.err('getScriptsByType() get() in script service', error);
      return [];
    }
  }
}

function scriptTypeOf(project: SalesProject | ProjectTS | Task): number {
  if (project instanceof Task) return OF_TASKS;
  return project.isQuote ? OF_QUOTES : OF_JOBS;
}
