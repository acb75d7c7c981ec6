import { extended, converted, flag, list, local, number, text, value } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { labourTypeId } from './labour-type-id';
import { ListedAttachment, ListedFolder, readAttachments, readFolders } from './listed-attachment';
import type { ProjectAttachment } from './project-attachment';
import { STAGE_ARCHIVED, STAGE_INVOICED } from './project-stage';
import { SectionedProject } from './sectioned-project';

export interface ProjectAudit {
  auditId: number;
  /** `AUDIT_BEFORE` or `AUDIT_AFTER`. */
  beforeAfter: number;
  date: string;
  /** The server's id of the cost centre. */
  departmentSectionID: number | null;
  employeeId: number;
  parentGroupId: number;
  status: number;
}

export interface JobInvoice {
  invoiceID: number;
  total: number;
  /** What was paid, as decimal text. */
  amountApplied: string;
}

/** A job or quote as technicians work on it. `SalesProject` is what estimates and quotes are priced with. */
export class ProjectTS extends extended(
  SectionedProject,
  {
    tarVEXId: number('Id', null),
    type: text('Type'),
    jobName: text('RequestNo'),
    customerPhone: text('CustomerPhone'),
    customerPhoneNumber: text('CustomerPhoneNumber'),
    customerEmail: text('CustomerEmail'),
    customerName: text('CustomerName'),
    isCustomerCompany: flag('IsCustomerCompany', null),
    customerPrimaryContact: text('CustomerPrimaryContact'),
    customerPrimaryContactEmail: text('CustomerPrimaryContactEmail'),
    customerPrimaryContactPosition: text('CustomerPrimaryContactPosition'),
    customerPrimaryContactPhone: text('CustomerPrimaryContactPhone'),
    customerPrimaryContactMobile: text('CustomerPrimaryContactMobile'),
    customerDefaultCostCenterID: converted<number | null>('CustomerDefaultCostCenterID', id => id || null),
    projectResponseTime: number('ProjectResponseTime', null),
    primaryContact: text('PrimaryContact'),
    customerId: value<number | ''>('CustomerID', ''),
    primaryContactEmail: text('PrimaryContactEmail'),
    primaryContactPosition: text('PrimaryContactPosition'),
    primaryContactPhone: text('PrimaryContactPhone'),
    primaryContactMobile: text('PrimaryContactMobile'),
    customerFullAddress: text('CustomerFullAddress'),
    siteId: value<number | ''>('SiteID', ''),
    siteContact: text('SiteContact'),
    sitePrimaryContactEmail: text('SitePrimaryContactEmail'),
    sitePrimaryContactPosition: text('SitePrimaryContactPosition'),
    siteMobile: text('SiteMobile'),
    sitePhone: text('SitePhone'),
    siteName: text('SiteName'),
    /** Whether a new mobile status may also change `status`. */
    isAutoAdjust: flag('AutoAdjust'),
    siteAddress: text('SiteAddress'),
    /** The id of a `ProjectStatus`. */
    status: value<number | ''>('Status', ''),
    isService: flag('IsService'),
    /** The description. The notes of the project are in `jobNotes`. */
    notes: text('Notes'),
    jobNotes: text('JobNotes'),
    stage: number('Stage', null),
    dueDate: text('DueDate', null),
    technicianId: number('Technician', null),
    isFullyInvoiced: flag('IsFullyInvoiced'),
    isRetentionEnabled: flag('IsRetentionEnabled'),
    orderNo: text('OrderNo'),
    customerMobile: text('CustomerMobile'),
    customerNotes: text('CustomerNotes'),
    siteNotes: text('SiteNotes'),
    attachmentFolders: value<ListedFolder[]>(({ AttachmentsFolders }) => readFolders(AttachmentsFolders), []),
    jobAttachments: value<ListedAttachment[]>(({ Attachments }) => readAttachments(Attachments), []),
    siteAttachmentFolders: value<ListedFolder[]>(
      ({ SiteAttachmentsFolders }) => readFolders(SiteAttachmentsFolders),
      [],
    ),
    siteAttachments: value<ListedAttachment[]>(({ SiteAttachments }) => readAttachments(SiteAttachments), []),
    /** The labour rate of the activity that the job stands for. */
    activityLabourTypeId: labourTypeId(),
    projectManagerName: text('ProjectManagerName'),
    projectManagerMobile: text('ProjectManagerMobile'),
    projectManagerPhone: text('ProjectManagerPhone'),
    projectManagerEmail: text('ProjectManagerEmail'),
    salesPersonName: text('SalespersonName'),
    salesPersonMobile: text('SalespersonMobile'),
    salesPersonPhone: text('SalespersonPhone'),
    salesPersonEmail: text('SalespersonEmail'),
    dateCreated: text('DateIssued', null),
    tags: text('Tags'),
    auditCompletions: list<ProjectAudit>('Audits'),
    totals: value<ServerRecord | null>('Totals', null).as('ProjectTotals'),
    jobInvoices: value<JobInvoice[] | null>('JobInvoices', null),
    closed: flag('Closed'),
    contractId: number('UserContractID').as('UserContractID'),
    createdEmployeeId: number('CreatedEmployeeID').as('CreatedEmployeeID'),
    draft: local(false),
    /** Photos and files that were taken here and are not saved yet. */
    attachments: local<ProjectAttachment[]>([]).notRestored(),
    isOnline: local(false).notRestored(),
    /** Whether a change to its cost centres may be missing, because the project could not be read again after it. */
    isOutdated: local<boolean>(),
    /** Which of the texts `notes`, `jobNotes` and `orderNo` have changed. A message sends only those. */
    hasDescriptionChanged: local<boolean>(),
    hasNotesChanged: local<boolean>(),
    hasOrderNoChanged: local<boolean>(),
    /** In a message, the changed text as it was before the change. */
    earlierText: local<string>(),
  },
  'setJobAttachments',
) {
  override mapAPIData(record?: ServerRecord): void {
    // The server doesn't send these three fields, so they keep their values.
    const { draft = false, attachments = [], isOnline = false } = this;
    super.mapAPIData(record);
    Object.assign(this, { draft, attachments, isOnline });
  }

  getNoOfAttachments(): number {
    return this.attachments.length;
  }

  setProjectAttachmentFolders(folders: ServerRecord[], isSite = false): void {
    this[isSite ? 'siteAttachmentFolders' : 'attachmentFolders'] = readFolders(folders);
  }

  setProjectAttachments(attachments: ServerRecord[], isSite = false): void {
    this[isSite ? 'siteAttachments' : 'jobAttachments'] = readAttachments(attachments);
  }

  /** Takes over the list of files from a page, without the fields that only the page needs. */
  setJobAttachments(attachments: ListedAttachment[], isSite = false): void {
    this[isSite ? 'siteAttachments' : 'jobAttachments'] = attachments.map(
      ({ fileName, folderId, tmpFileName, id, fileType, canModify }) => ({
        fileName,
        folderId,
        tmpFileName,
        id,
        fileType,
        canModify,
      }),
    );
  }

  getClose(): boolean {
    return this.closed;
  }

  setClose(closed: boolean): void {
    this.closed = closed;
  }

  /** Despite the function's name, true means that the job is read only. */
  isAllowEdit(isRestrictInvoiced: boolean, isRestrictArchived: boolean): boolean {
    return this.isInvoiced(isRestrictInvoiced) || this.isArchived(isRestrictArchived);
  }

  /** Despite the function's name, true means that the quote is read only. */
  isAllowEditQuotes(isAllowEditingArchivedQuotes: boolean): boolean {
    return !isAllowEditingArchivedQuotes && this.closed;
  }

  isInvoiced(isRestrictInvoiced: boolean): boolean {
    return !isRestrictInvoiced && this.stage === STAGE_INVOICED && this.isFullyInvoiced;
  }

  isArchived(isRestrictArchived: boolean): boolean {
    return !isRestrictArchived && this.stage === STAGE_ARCHIVED;
  }
}
