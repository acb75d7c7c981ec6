import { Injectable, inject } from '@angular/core';
import { AssetDBService } from '../assets/asset-db.service';
import { CostCenterAssetsDBService } from '../assets/costcenter-assets-db.service';
import { ATTACHMENT_OWNERS } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { AttachmentLists, AttachmentSaveApiDataService } from './attachment-save-api-data.service';
import { AttachmentsAPIService } from './attachments-api.service';

/** A record that has files. Those of its site or of its asset type are listed with its own. */
export interface RecordWithAttachments {
  type: (typeof ATTACHMENT_OWNERS)[number];
  /** The server's id. While the server doesn't know the record, its files belong to the local `id`. */
  tarVEXId?: number | null;
  id?: number | string | null;
  companyID: number;
  isQuote: boolean;
  siteID: number;
  assetTypeID: number;
}

/** Counts the files of single records, and brings them up to date. */
@Injectable({ providedIn: 'root' })
export class RecordAttachmentsService {
  private readonly api = inject(AttachmentsAPIService);
  private readonly assetDBService = inject(AssetDBService);
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentSaveApiDataService = inject(AttachmentSaveApiDataService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);

  /**
   * Refreshes the lists of a record. Without an answer, this fails and changes nothing. For an asset that is new to the
   * server, only the files of its type are refreshed.
   */
  async update(record: RecordWithAttachments, tarVEXId: number): Promise<void> {
    const { type, siteID, assetTypeID } = record;
    const { attachmentSaveApiDataService: store } = this;
    const askedAt = performance.now();
    const stored = await store.getLocalAttachmentsFromDb(tarVEXId, type, siteID, assetTypeID);
    const answer = await this.download(record, tarVEXId);
    await store.handleUpdateAttachments(answer, stored, askedAt);
    if (type !== 'assetTestResult') await store.updateAttachmentFolders(answer);
  }

  private download(record: RecordWithAttachments, tarVEXId: number): Promise<AttachmentLists> {
    const { type, companyID, siteID, isQuote, assetTypeID } = record;
    switch (type) {
      case 'jobs':
      case 'quotes':
        return this.api.downloadProjectAttachments(tarVEXId, siteID, companyID, isQuote);
      case 'tasks':
        return this.api.downloadAttachmentsTaskAttachments([tarVEXId], companyID);
      case 'assets':
      case 'assetTypes':
        return this.downloadAssetAttachments(tarVEXId, assetTypeID, companyID);
      default:
        return this.api.downloadAttachmentByTypeAndId(type, tarVEXId, companyID);
    }
  }

  private async downloadAssetAttachments(id: number, typeId: number, companyID: number): Promise<AttachmentLists> {
    const answers = await Promise.all([
      ...(id ? [this.api.downloadAttachmentByTypeAndId('assets', id, companyID)] : []),
      // The type of an asset may be unknown. The server would refuse the question, and the asset's own list would be
      // lost with it.
      ...(typeId ? [this.api.downloadAttachmentByTypeAndId('assetTypes', typeId, companyID)] : []),
    ]);
    return {
      Attachments: answers.flatMap(({ Attachments = [] }) => Attachments),
      AttachmentFolders: answers.flatMap(({ AttachmentFolders = [] }) => AttachmentFolders),
      AttachmentIds: Object.assign({}, ...answers.map(({ AttachmentIds }) => AttachmentIds)),
    };
  }

  /** The server's id of an asset, which may have got one since the page was opened. */
  async findServerId({ type, id }: RecordWithAttachments): Promise<number | null | undefined> {
    if (type === 'assets') return (await this.assetDBService.getById(`${id}`))?.tarVEXId;
    if (type === 'assetTestResult') return (await this.costCenterAssetsDBService.getById(`${id}`))?.tarVEXId;
    return undefined;
  }

  async count({ type, tarVEXId, id, siteID, assetTypeID }: RecordWithAttachments): Promise<number> {
    const count = async (ownerId: number | string | null | undefined, ownerType: string) =>
      ownerId ? this.attachmentDBService.getAttachmentCount(ownerId, ownerType) : 0;
    switch (type) {
      case 'jobs':
      case 'quotes':
        return (await count(tarVEXId || id, type)) + (await count(siteID, 'sites'));
      case 'assets':
      case 'assetTypes':
        return (
          (await count(tarVEXId, 'assets')) + (await count(id, 'assets')) + (await count(assetTypeID, 'assetTypes'))
        );
      case 'assetTestResult':
        return (await count(tarVEXId, type)) + (await count(id, type));
      default:
        return count(tarVEXId || id, type);
    }
  }
}
