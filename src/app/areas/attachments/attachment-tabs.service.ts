import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { AssetDBService } from '../assets/asset-db.service';
import { CostCenterAssetsDBService } from '../assets/costcenter-assets-db.service';
import { Attachment } from '../files/attachment';
import { AttachmentFolder } from '../files/attachment-folder';
import { AttachmentFolderDBService } from '../files/attachment-folder-db.service';
import { AttachmentFilesService } from './attachment-files.service';

type Id = number | string;

/** Whose attachments are shown. */
export interface AttachmentOwner {
  type: string;
  /** The record's local id, or the server's. */
  id?: Id | null;
  tarVEXId?: number | null;
  isEditable: boolean;
  /** The record whose files are shown on a second tab: the site of a job or quote, or the type of an asset. */
  additionalObject?: { siteId?: number | null; assetTypeID?: number | null } | null;
}

/** The attachments of one record. */
export interface AttachmentTab {
  name: string;
  type: string;
  /** The id of the record that new files belong to. */
  ownerId: Id;
  isEditable: boolean;
  attachments: Attachment[];
  folders: AttachmentFolder[];
}

const NAMES: Record<string, string> = translatable({
  jobs: 'Job',
  quotes: 'Quote',
  sites: 'Site',
  assets: 'Asset',
  assetTypes: 'Asset type',
});

/** The types of records that technicians take photos of before the server knows them. */
const MADE_HERE = ['assets', 'assetTestResult'];

@Injectable({ providedIn: 'root' })
export class AttachmentTabsService {
  private readonly assetDBService = inject(AssetDBService);
  private readonly attachmentFilesService = inject(AttachmentFilesService);
  private readonly attachmentFolderDBService = inject(AttachmentFolderDBService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly logService = inject(LogService);

  /** A tab for the record's own attachments, then one for those of a job's or quote's site, or of an asset's type. */
  async load(owner: AttachmentOwner): Promise<AttachmentTab[]> {
    const { type, id, isEditable, additionalObject } = owner;
    const tarVEXId = type === 'assets' ? await this.validateAssetId(owner.tarVEXId) : owner.tarVEXId;
    const ids = [tarVEXId, id].filter(one => !!one) as Id[];
    if (!ids.length) return [];
    const tabs = [await this.loadTab(MADE_HERE.includes(type) ? ids : ids.slice(0, 1), type, isEditable)];
    const { siteId, assetTypeID } = additionalObject ?? {};
    if ((type === 'jobs' || type === 'quotes') && siteId) tabs.push(await this.loadTab([siteId], 'sites', isEditable));
    if (type === 'assets' && assetTypeID) tabs.push(await this.loadTab([assetTypeID], 'assetTypes', false));
    return tabs;
  }

  private async loadTab(ids: Id[], type: string, isEditable: boolean): Promise<AttachmentTab> {
    return {
      name: NAMES[type],
      type,
      ownerId: ids[0],
      isEditable,
      attachments: await this.attachmentFilesService.getAttachments(ids, type),
      folders: await this.attachmentFolderDBService.getAttachmentFoldersByID(ids[0], type),
    };
  }

  /** Gives the server's id of the asset. Some pages know only that of its place on a cost centre. */
  private async validateAssetId(tarVEXId?: number | null): Promise<number | null> {
    if (!tarVEXId || (await this.assetDBService.getBytarVEXId(tarVEXId))) return tarVEXId ?? null;
    const assetID = (await this.costCenterAssetsDBService.getBytarVEXId(tarVEXId))?.assetID ?? null;
    this.logService.log(`common-attachments.page, no asset has the id ${tarVEXId}, its place has that of ${assetID}.`);
    return assetID;
  }
}
