import { formatDate } from '../../base/basics/dates';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { PatchMessage, PostMessage } from '../../base/queue/api-message';
import { ifSet } from '../../base/queue/if-set';
import { entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { CostCenter } from './cost-center';
import { newCostCenter } from './cost-center-message';
import { ProjectSection } from './project-section';
import { SalesProject } from './sales-project';
import { fieldsOfProject, membershipIdOf, taxCodesOf } from './sent-fields';

class ProjectEntity extends entityOf('project', SalesProject) {
  declare customerObj?: Customer | null;
  declare siteObj?: Site | null;

  override take(configuration: MessageConfiguration): void {
    super.take({ ...configuration, projectObj: configuration.entityObj as SalesProject });
    this.customerObj = configuration.customerObj as Customer | null | undefined;
    this.siteObj = configuration.siteObj as Site | null | undefined;
    this.moduleName = this.entityObj['moduleName'];
  }

  override restore(stored: ServerRecord): SalesProject {
    this.customerObj &&= new Customer(this.customerObj);
    this.siteObj &&= new Site(this.siteObj);
    return super.restore(stored);
  }

  override getURL(withId: boolean): string {
    const path = `/${this.entityObj['isQuote'] ? 'quotes' : 'jobs'}/${withId ? this.tarVEXId : ''}`;
    return `${path}?module=${this.moduleName}&appVersion=${UserService.appVersion}`;
  }
}

export const sentCostCenters = ({ isQuote }: SalesProject, { costCenters }: ProjectSection): CostCenter[] =>
  costCenters.filter(({ isSelected }) => isQuote || isSelected);

/** Creates a job or quote with everything that it holds. */
export class ProjectPostMessage extends PostMessage(ProjectEntity) {
  override bodyOf(project: SalesProject): object {
    const { customerObj: customer, siteObj: site } = this.entity;
    const { dateCreated, sections } = project;
    return {
      CustomerId: customer?.tarVEXId ?? 0,
      ...ifSet({ ContractId: customer?.contractId }),
      SiteId: site?.tarVEXId ?? 0,
      MembershipId: membershipIdOf(project),
      ...ifSet({
        Description: project.description,
        Notes: project.notes,
        DateIssued: dateCreated && formatDate(dateCreated),
        DueDate: project.dueDate,
        TechnicianId: project.technicianTarVEXId,
        OrderNo: project.orderNo,
        RequestNo: project.requestNo,
      }),
      ...taxCodesOf(project),
      SalespersonId: project.salesPersonId ?? 0,
      ...(sections.length && {
        Sections: sections.map(section => ({
          Description: section.name || '',
          CostCenters: sentCostCenters(project, section).map(costCenter => newCostCenter(costCenter, project)),
        })),
      }),
    };
  }
}

export class ProjectPatchMessage extends PatchMessage(ProjectEntity) {
  override bodyOf(project: SalesProject): object {
    return fieldsOfProject(project);
  }
}
