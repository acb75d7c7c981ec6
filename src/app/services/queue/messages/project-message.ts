import { Customer } from '../../customers/customer';
import { Site } from '../../customers/site';
import { CostCenter } from '../../sales/cost-center';
import { ProjectSection } from '../../sales/project-section';
import { SalesProject } from '../../sales/sales-project';
import { UserService } from '../../server/user.service';
import { formatDate } from '../../shell/dates';
import { ServerRecord } from '../../store/server-record';
import { PatchMessage, PostMessage } from '../api-message';
import { MessageConfiguration } from '../message-configuration';
import { entityOf } from '../message-entity';
import { newCostCenter, taxCodesOf } from './cost-center-message';
import { ifSet } from './if-set';

class ProjectEntity extends entityOf('project', SalesProject) {
  declare customerObj?: Customer | null;
  declare siteObj?: Site | null;

  override take(configuration: MessageConfiguration): void {
    super.take({ ...configuration, projectObj: configuration.entityObj as SalesProject });
    this.customerObj = configuration.customerObj;
    this.siteObj = configuration.siteObj;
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

/** The cost centres that a new project is sent with. */
export const sentCostCenters = ({ isQuote }: SalesProject, { costCenters }: ProjectSection): CostCenter[] =>
  costCenters.filter(({ isSelected }) => isQuote || isSelected);

/** A new job or quote with all that it holds. */
export class ProjectPostMessage extends PostMessage(ProjectEntity) {
  override bodyOf(project: SalesProject): object {
    const { customerObj: customer, siteObj: site } = this.entity;
    const { projectMembership: membership, dateCreated, sections } = project;
    return {
      CustomerId: customer?.tarVEXId ?? 0,
      ...ifSet({ ContractId: customer?.contractId }),
      SiteId: site?.tarVEXId ?? 0,
      MembershipId: membership.isMembershipApplied ? membership.tarVEXId : (customer?.activeMembership.tarVEXId ?? -1),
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
    const { description, notes, projectMembership: membership } = project;
    return {
      Description: description,
      Notes: notes,
      ...taxCodesOf(project),
      MembershipId: membership.isMembershipApplied ? membership.tarVEXId : -1,
    };
  }
}
