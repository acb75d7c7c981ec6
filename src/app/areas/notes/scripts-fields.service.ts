import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { User } from '../../base/server/user';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { ProjectStatusService } from '../company/project-status.service';
import { Address, stateOf } from '../customers/address';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { ProjectTS } from '../projects/project-ts';
import { SalesProject } from '../sales/sales-project';
import { Task } from '../tasks/task';
import { ScriptField } from './script-field';

/** What takes the place of a field in a script. */
interface FieldValue {
  /** Finds the field in its brackets, everywhere. */
  name: RegExp;
  value: string;
}

/** The fields that the company's scripts use, such as [customerName], and what they stand for. */
@Injectable({ providedIn: 'root' })
export class ScriptsFieldsService extends TableService<ScriptField> {
  readonly DB_KEY = 'ScriptsFields';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  private readonly dateTimeService = inject(DateTimeService);
  private readonly projectStatusService = inject(ProjectStatusService);

  private fields: ScriptField[] = [];

  createObject(record: ServerRecord): ScriptField {
    return new ScriptField(record);
  }

  /**
   * The values for the fields of scripts, as empty texts where they are unknown. `customer` and `site` are needed only
   * for a project of Sales, because other records contain theirs.
   */
  async generateFieldValues(
    customer: Customer | null,
    site: Site | null,
    user: User | null,
    record: SalesProject | ProjectTS | Task,
  ): Promise<FieldValue[]> {
    const values: Record<string, unknown> = {
      ...this.getDateFields(),
      ...(await this.getData(customer, site, record)),
      ...(user && this.getUserFields(user, record.getCompanyId())),
    };
    const fields = await this.getScriptFields();
    return fields
      .filter(({ name }) => Object.hasOwn(values, name))
      .map(({ name }) => ({ name: new RegExp(`\\[${name}\\]`, 'g'), value: String(values[name] || '') }));
  }

  /** The fields that scripts may use. If the table can't be read, those that were read before. */
  private async getScriptFields(): Promise<ScriptField[]> {
    try {
      this.fields = await this.get();
    } catch (error) {
      this.logService.err('getScriptFields() get() ', error);
    }
    return this.fields;
  }

  private getDateFields() {
    return {
      currentMonth: this.dateTimeService.formatMonthNumber(),
      currentMonthText: this.dateTimeService.formatMonthText(),
      currentYear: this.dateTimeService.formatYear(),
      todayDate: this.dateTimeService.formatNumberDate(),
    };
  }

  private getUserFields({ email, mobile, name, position, assignedCompanies }: User, companyId: number | null) {
    const company = assignedCompanies.find(({ id }) => id === companyId);
    return {
      loggedEmployeeEmail: email,
      loggedEmployeeMobile: mobile,
      loggedEmployeeName: name,
      loggedEmployeePosition: position,
      companyAddress: company?.address,
      companyEmail: company?.email,
      companyFax: company?.fax,
      companyLicence: company?.licence,
      companyMailAddress: company?.mailAddress,
      companyName: company?.name,
      companyPhone: company?.phone,
      companyWebsite: company?.website,
    };
  }

  private async getData(customer: Customer | null, site: Site | null, record: SalesProject | ProjectTS | Task) {
    // The fields about a project stay empty for a task, as for an empty job.
    const project = record instanceof Task ? new ProjectTS() : record;
    return {
      orderNo: project.orderNo,
      projectManagerMobile: project.projectManagerMobile,
      projectManagerName: project.projectManagerName,
      projectNo: project.tarVEXId,
      projectScheduledDate: project.dateCreated,
      projectScheduledTime: project.dueDate,
      projectTags: project.tags,
      projectType: project.type,
      salesPersonMobile: project.salesPersonMobile,
      salesPersonName: project.salesPersonName,
      ...(project instanceof SalesProject
        ? this.getSalesModuleFields(customer, site, project)
        : await this.getServiceModuleFields(project)),
    };
  }

  private getSalesModuleFields(customer: Customer | null, site: Site | null, project: SalesProject) {
    return {
      customerPhone: customer?.phone,
      customerFullAddress: addressText(customer?.addressDetails),
      customerMobile: customer?.mobile,
      customerName: customer?.getFullName(),
      customerPrimaryPhone: customer?.phone,
      projectStatus: project.status,
      quoteNo: project.isQuote && project.tarVEXId,
      requestNo: project.requestNo,
      projectName: project.requestNo,
      sitePhone: site?.phone,
      siteFullAddress: addressText(site?.addressDetails),
      siteMobile: site?.mobile,
      siteName: site?.name,
      siteWorkPhone: site?.phone,
      siteContact: site?.primaryContact,
    };
  }

  private async getServiceModuleFields(project: ProjectTS) {
    const status = await this.projectStatusService.getBytarVEXId(Number(project.status)).catch(() => undefined);
    return {
      customerPhone: project.customerPhone,
      customerFullAddress: project.customerFullAddress,
      customerMobile: project.customerMobile,
      customerName: project.customerName,
      customerPrimaryPhone: project.customerPhone,
      projectStatus: status?.name,
      quoteNo: '',
      requestNo: project.jobName,
      projectName: project.jobName,
      sitePhone: project.sitePhone,
      siteFullAddress: project.siteAddress,
      siteMobile: project.siteMobile,
      siteName: project.siteName,
      siteWorkPhone: project.sitePhone,
      siteContact: project.siteContact,
    };
  }
}

const addressText = (address?: Address) =>
  address && [address.address, address.city, stateOf(address), address.postalCode].join(' ');
