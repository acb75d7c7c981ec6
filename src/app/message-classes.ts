/*
 * Translates in two steps between records, kinds and queue messages: `entityTypeOf` turns a record
 * object into its kind, and `messageClassOf` turns a kind and a request method into the class of
 * the message. The two tables meet only in the kind strings, so a record and its message class
 * belong together when both stand under the same kind. Both tables are constants and neither
 * function keeps state, so calls can come in any order. Each function answers undefined when its
 * table has no match, and callers have to deal with that.
 */
import { AssetDetailsUpdate } from './areas/assets/asset-details-update';
import { AssetPatchMessage, AssetPostMessage } from './areas/assets/asset-message';
import { AssetsPostMessage } from './areas/assets/assets-message';
import { AssetsTestPatchMessage } from './areas/assets/assets-test-message';
import { CostCenterAsset } from './areas/assets/cost-center-asset';
import { CostCenterAssetPostMessage } from './areas/assets/cost-center-asset-message';
import { CostCenterAssetResults } from './areas/assets/cost-center-asset-results';
import {
  AttachmentDeleteMessage,
  AttachmentPatchMessage,
  AttachmentPostMessage,
} from './areas/attachments/attachment-message';
import {
  ProjectAttachmentDeleteMessage,
  ProjectAttachmentPatchMessage,
  ProjectAttachmentPostMessage,
} from './areas/attachments/project-attachment-message';
import { AuditCompletion } from './areas/audits/audit-completion';
import { AuditPostMessage } from './areas/audits/audit-message';
import { InvoicePayment } from './areas/billing/invoice-payment';
import { PaymentPostMessage } from './areas/billing/payment-message';
import { Customer } from './areas/customers/customer';
import { CustomerPostMessage } from './areas/customers/customer-message';
import { Site } from './areas/customers/site';
import { SitePatchMessage, SitePostMessage } from './areas/customers/site-message';
import { Attachment } from './areas/files/attachment';
import { MobileStatusLog } from './areas/projects/mobile-status-log';
import { MobileStatusLogPostMessage } from './areas/projects/mobile-status-log-message';
import { ProjectAttachment } from './areas/projects/project-attachment';
import { ProjectLogMessage } from './areas/projects/project-log-message';
import { ProjectLogPostMessage } from './areas/projects/project-log-post-message';
import { ProjectTS } from './areas/projects/project-ts';
import { ServiceProjectPatchMessage } from './areas/projects/service-project-message';
import {
  CatalogueItemDeleteMessage,
  CatalogueItemPatchMessage,
  CatalogueItemPostMessage,
} from './areas/sales/catalogue-item-message';
import { CostCenter } from './areas/sales/cost-center';
import { CostCenterCatalogItem } from './areas/sales/cost-center-catalog-item';
import { CostCenterLabourItem } from './areas/sales/cost-center-labour-item';
import {
  CostCenterDeleteMessage,
  CostCenterPatchMessage,
  CostCenterPostMessage,
} from './areas/sales/cost-center-message';
import { CostCenterOneOffItem } from './areas/sales/cost-center-one-off-item';
import { CostCenterPrebuildItem } from './areas/sales/cost-center-prebuild-item';
import {
  LabourItemDeleteMessage,
  LabourItemPatchMessage,
  LabourItemPostMessage,
} from './areas/sales/labour-item-message';
import { OneOffDeleteMessage, OneOffPatchMessage, OneOffPostMessage } from './areas/sales/one-off-message';
import {
  PrebuildItemDeleteMessage,
  PrebuildItemPatchMessage,
  PrebuildItemPostMessage,
} from './areas/sales/prebuild-item-message';
import { ProjectPatchMessage, ProjectPostMessage } from './areas/sales/project-message';
import { SalesProject } from './areas/sales/sales-project';
import { StockMaterialPostMessage } from './areas/stock/stock-material-message';
import { Task } from './areas/tasks/task';
import { TaskPatchMessage } from './areas/tasks/task-message';
import { ClockOnOffPostMessage } from './areas/time/clock-on-off-message';
import { ClockOnOffRecord } from './areas/time/clock-on-off-record';
import { Schedule } from './areas/time/schedule';
import { SchedulePostMessage } from './areas/time/schedule-message';
import { EntityType } from './base/basics/entity-type';
import { RequestMethod } from './base/queue/api-message';
import { MessageClass } from './base/queue/message-kinds';

/**
 * The message classes for each kind of record, by request method. If a kind lists no methods, its class serves all.
 */
const MESSAGE_CLASSES: Record<EntityType, MessageClass | Partial<Record<RequestMethod, MessageClass>>> = {
  customer: { post: CustomerPostMessage },
  site: { post: SitePostMessage, patch: SitePatchMessage },
  project: { post: ProjectPostMessage, patch: ProjectPatchMessage },
  'cost-center': { post: CostCenterPostMessage, patch: CostCenterPatchMessage, delete: CostCenterDeleteMessage },
  'catalogue-item': {
    post: CatalogueItemPostMessage,
    patch: CatalogueItemPatchMessage,
    delete: CatalogueItemDeleteMessage,
  },
  'pre-build-item': {
    post: PrebuildItemPostMessage,
    patch: PrebuildItemPatchMessage,
    delete: PrebuildItemDeleteMessage,
  },
  'one-off': { post: OneOffPostMessage, patch: OneOffPatchMessage, delete: OneOffDeleteMessage },
  'labour-item': { post: LabourItemPostMessage, patch: LabourItemPatchMessage, delete: LabourItemDeleteMessage },
  attachment: {
    post: ProjectAttachmentPostMessage,
    patch: ProjectAttachmentPatchMessage,
    delete: ProjectAttachmentDeleteMessage,
  },
  attachments: { post: AttachmentPostMessage, patch: AttachmentPatchMessage, delete: AttachmentDeleteMessage },
  assets: { post: AssetsPostMessage, patch: AssetPatchMessage },
  asset: { post: AssetPostMessage, patch: AssetPatchMessage },
  schedule: SchedulePostMessage,
  'clock-on-off': ClockOnOffPostMessage,
  'mobile-status-log': MobileStatusLogPostMessage,
  audits: AuditPostMessage,
  payment: PaymentPostMessage,
  'project-logs': ProjectLogPostMessage,
  'costcenter-asset': CostCenterAssetPostMessage,
  'stock-material': StockMaterialPostMessage,
  tasks: TaskPatchMessage,
  'service-project': ServiceProjectPatchMessage,
  'assets-test': AssetsTestPatchMessage,
};

/**
 * Takes plain strings, so the compiler can't check that a caller passes a known kind or method.
 * Methods are matched exactly as the table spells them, in lower case. For example, 'site' with
 * 'patch' gives `SitePatchMessage`, while 'customer' with 'patch' gives undefined, because
 * customers list only `post`. A kind without a list of methods ignores the method: 'schedule'
 * gives `SchedulePostMessage` even for 'delete', and 'tasks' gives `TaskPatchMessage` even for
 * 'post'.
 */
export function messageClassOf(type: string, method: string): MessageClass | undefined {
  // The cast only satisfies the compiler. For a kind that isn't in the table, this is undefined at
  // run time, although its type says otherwise.
  const classes = MESSAGE_CLASSES[type as EntityType];
  // Tells the two forms of an entry apart: a list of methods is an object, while a class is a
  // function to `typeof`. An unknown kind is neither, so it takes the second branch and is
  // returned as undefined instead of failing on the lookup of the method.
  return typeof classes === 'object' ? classes[method as RequestMethod] : classes;
}

/**
 * Pairs each record class with its kind. `entityTypeOf` takes the first pair whose class matches,
 * and `instanceof` also matches subclasses, so a class that extends another one here must stand
 * before it, or its records would get the kind of the parent. Only real instances match: an object
 * literal or the result of `JSON.parse` has no kind until it is made into one of these classes.
 * Unlike the table above, the compiler doesn't demand an entry for every kind: 'stock-material'
 * and 'assets-test' have message classes but no record class here, so `entityTypeOf` never returns
 * them.
 */
const RECORD_CLASSES: [new () => object, EntityType][] = [
  [Customer, 'customer'],
  [Site, 'site'],
  [SalesProject, 'project'],
  [CostCenter, 'cost-center'],
  [CostCenterCatalogItem, 'catalogue-item'],
  [CostCenterPrebuildItem, 'pre-build-item'],
  [CostCenterLabourItem, 'labour-item'],
  [CostCenterOneOffItem, 'one-off'],
  [Schedule, 'schedule'],
  [ProjectAttachment, 'attachment'],
  [Attachment, 'attachments'],
  [ClockOnOffRecord, 'clock-on-off'],
  [MobileStatusLog, 'mobile-status-log'],
  [AuditCompletion, 'audits'],
  [InvoicePayment, 'payment'],
  [CostCenterAssetResults, 'assets'],
  [ProjectLogMessage, 'project-logs'],
  [Task, 'tasks'],
  [ProjectTS, 'service-project'],
  [AssetDetailsUpdate, 'asset'],
  [CostCenterAsset, 'costcenter-asset'],
];

/** The kind of a record. It is found by the class itself and not by its name, which builds shorten. */
export const entityTypeOf = (record: object): EntityType | undefined =>
  RECORD_CLASSES.find(([recordClass]) => record instanceof recordClass)?.[1];
