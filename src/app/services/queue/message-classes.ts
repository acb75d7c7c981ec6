/*
 * Links records, entity types and message classes. `entityTypeOf` finds the entity type of a
 * record from its class, and `messageClassOf` finds the message class for an entity type and a
 * request method. Put together, a Site gives 'site', and 'site' with 'patch' gives
 * SitePatchMessage. Both are plain lookups in constant tables and return undefined when nothing
 * fits, so callers have to handle that. A new kind of record needs a row in both tables to get
 * from the object to its message.
 */
import { AssetDetailsUpdate } from '../assets/asset-details-update';
import { CostCenterAsset } from '../assets/cost-center-asset';
import { CostCenterAssetResults } from '../assets/cost-center-asset-results';
import { ProjectAttachment } from '../attachments/project-attachment';
import { AuditCompletion } from '../audits/audit-completion';
import { InvoicePayment } from '../billing/invoice-payment';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { MobileStatusLog } from '../projects/mobile-status-log';
import { ProjectLogMessage } from '../projects/project-log-message';
import { ProjectTS } from '../projects/project-ts';
import { CostCenter } from '../sales/cost-center';
import { CostCenterCatalogItem } from '../sales/cost-center-catalog-item';
import { CostCenterLabourItem } from '../sales/cost-center-labour-item';
import { CostCenterOneOffItem } from '../sales/cost-center-one-off-item';
import { CostCenterPrebuildItem } from '../sales/cost-center-prebuild-item';
import { SalesProject } from '../sales/sales-project';
import { Attachment } from '../store/attachment';
import { ServerRecord } from '../store/server-record';
import { Task } from '../tasks/task';
import { ClockOnOffRecord } from '../timesheet/clock-on-off-record';
import { Schedule } from '../timesheet/schedule';
import { ApiMessage, RequestMethod } from './api-message';
import { EntityType } from './entity-type';
import { MessageConfiguration } from './message-configuration';
import { AssetPatchMessage, AssetPostMessage } from './messages/asset-message';
import { AssetsPostMessage } from './messages/assets-message';
import { AssetsTestPatchMessage } from './messages/assets-test-message';
import { AttachmentDeleteMessage, AttachmentPatchMessage, AttachmentPostMessage } from './messages/attachment-message';
import { AuditPostMessage } from './messages/audit-message';
import {
  CatalogueItemDeleteMessage,
  CatalogueItemPatchMessage,
  CatalogueItemPostMessage,
} from './messages/catalogue-item-message';
import { ClockOnOffPostMessage } from './messages/clock-on-off-message';
import { CostCenterAssetPostMessage } from './messages/cost-center-asset-message';
import { CostCenterDeleteMessage, CostCenterPatchMessage, CostCenterPostMessage } from './messages/cost-center-message';
import { CustomerPostMessage } from './messages/customer-message';
import { LabourItemDeleteMessage, LabourItemPatchMessage, LabourItemPostMessage } from './messages/labour-item-message';
import { MobileStatusLogPostMessage } from './messages/mobile-status-log-message';
import { OneOffDeleteMessage, OneOffPatchMessage, OneOffPostMessage } from './messages/one-off-message';
import { PaymentPostMessage } from './messages/payment-message';
import {
  PrebuildItemDeleteMessage,
  PrebuildItemPatchMessage,
  PrebuildItemPostMessage,
} from './messages/prebuild-item-message';
import {
  ProjectAttachmentDeleteMessage,
  ProjectAttachmentPatchMessage,
  ProjectAttachmentPostMessage,
} from './messages/project-attachment-message';
import { ProjectLogPostMessage } from './messages/project-log-message';
import { ProjectPatchMessage, ProjectPostMessage } from './messages/project-message';
import { SchedulePostMessage } from './messages/schedule-message';
import { ServiceProjectPatchMessage } from './messages/service-project-message';
import { SitePatchMessage, SitePostMessage } from './messages/site-message';
import { StockMaterialPostMessage } from './messages/stock-material-message';
import { TaskPatchMessage } from './messages/task-message';

/**
 * Both arguments are optional, so the same class can be constructed from a stored record or from a
 * configuration. A message class has to keep this order of parameters to fit in the table below.
 */
type MessageClass = new (stored?: ServerRecord | null, configuration?: MessageConfiguration) => ApiMessage;

/** Some kinds are always written in the same way, whatever method is asked for. */
const MESSAGE_CLASSES: Partial<Record<EntityType, MessageClass | Partial<Record<RequestMethod, MessageClass>>>> = {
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
 * Takes plain strings, and the casts inside check nothing at run time: an unlisted type gives
 * undefined, and so does a method that the type has no class for, such as 'delete' for 'site'.
 * Methods are matched in lower case.
 */
export function messageClassOf(type: string, method: string): MessageClass | undefined {
  const classes = MESSAGE_CLASSES[type as EntityType];
  // A class is a function, so `typeof` tells it from a table of methods, which is an object. A
  // class standing alone is returned without a look at the method: 'tasks' with 'post' still gives
  // TaskPatchMessage. An undefined entry passes through the same branch.
  return typeof classes === 'object' ? classes[method as RequestMethod] : classes;
}

/**
 * Order matters: the first row whose class matches wins, and `instanceof` also matches subclasses,
 * so a subclass with a type of its own has to stand above its base class. Job and Quote have no
 * row and match through ProjectTS. A plain object, such as one fresh from JSON, matches no row.
 * Singular and plural names are different kinds: CostCenterAssetResults is 'assets', but
 * AssetDetailsUpdate is 'asset'. 'stock-material' and 'assets-test' have message classes but no
 * row here, so their type can't be found from a record and has to be given by name.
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

/** By its class, for builds shorten the names of classes. */
export const entityTypeOf = (record: object): EntityType | undefined =>
  RECORD_CLASSES.find(([recordClass]) => record instanceof recordClass)?.[1];
