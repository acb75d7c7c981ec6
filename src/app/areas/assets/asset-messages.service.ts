import { Injectable, inject } from '@angular/core';
import { EntityType } from '../../base/basics/entity-type';
import { EventService } from '../../base/basics/event.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MessageHandler, MessageHandlersService } from '../../base/queue/message-handlers.service';
import { ServerRecord } from '../../base/store/server-record';
import { AttachmentDBService } from '../files/attachment-db.service';
import { JobsService } from '../projects/jobs.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { QuotesService } from '../projects/quotes.service';
import { AssetId } from '../projects/timesheet-projects.service';
import { AssetDBService } from './asset-db.service';
import { isSameAsset } from './asset-results';
import { AssetService } from './asset.service';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';

const TYPES: EntityType[] = ['assets', 'asset', 'costcenter-asset', 'assets-test'];

/** Records that a message is about, and their table. */
interface Subjects {
  table: AssetDBService | CostCenterAssetsDBService;
  records: ServerRecord[];
}

/** Puts missing ids into queued messages about assets, and stores what the server answers. */
@Injectable({ providedIn: 'root' })
export class AssetMessagesService implements MessageHandler {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly assetService = inject(AssetService);
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly eventService = inject(EventService);
  private readonly jobsService = inject(JobsService);
  private readonly quotesService = inject(QuotesService);
  /** The table of assets at sites. */
  private readonly assets = inject(AssetDBService);
  /** The table of assets on cost centres. An asset has another server id there than at its site. */
  private readonly places = inject(CostCenterAssetsDBService);
  private readonly projectTables = inject(ProjectTablesService);

  constructor() {
    inject(MessageHandlersService).register(TYPES, this);
  }

  async complete(message: ApiMessage): Promise<boolean> {
    const isComplete = await this.putInIds(message);
    if (isComplete) message.remake();
    return isComplete;
  }

  async succeeded(message: ApiMessage, answer: ServerRecord): Promise<void> {
    await this.assetService.allSaved;
    const record = message.entity!.entityObj;
    if (message.entityType === 'assets') await this.updateAssetsDBRecords([answer as AssetId].flat(), record);
    if (message.entityType === 'costcenter-asset') await this.updateCostCenterAssetDBRecord(answer, record);
    if (message.entityType === 'asset' && message.isPostMessage()) await this.updateAssetDBRecord(answer, message);
    await this.clearDrafts(message);
  }

  /** Removes the records that the server will now never create, and whatever waits for them. */
  async refused(message: ApiMessage): Promise<void> {
    if (message.isPostMessage()) {
      const [{ table, records }] = this.subjectsOf(message);
      const ids = records.filter(({ tarVEXId }) => !tarVEXId).map(({ id }) => id);
      const places = table === this.assets ? await this.places.getIds({ findIn: { assetLocalID: ids } }) : [];
      await this.forget([...ids, ...places]);
    }
    if (message.entityType === 'assets') await this.forgetOnProject(message.entity!.entityObj);
    await this.clearDrafts(message);
    this.eventService.publish('EVENT_ASSET_UPDATED');
  }

  /** Puts missing server ids into a message. Gives false while the id of a record that was made here is unknown. */
  private async putInIds({ entityType, entity }: ApiMessage): Promise<boolean> {
    const record = entity!.entityObj;
    switch (entityType) {
      case 'assets':
        // The server creates the assets that have no id.
        await putIn('tarVEXId', record['assets'], this.assets);
        return true;
      case 'asset':
        return !!record['assets'] || putIn('assetID', [record], this.assets);
      case 'costcenter-asset':
        return putIn('assetID', [record], this.assets, 'assetLocalID');
      default:
        return putIn('tarVEXId', record['assets'], this.places);
    }
  }

  /** Stores the server ids of new assets. The answer names each asset by its local id. */
  private async updateAssetsDBRecords(ids: AssetId[], record: ServerRecord): Promise<void> {
    const { assets, projectId, isQuote } = record;
    await (isQuote
      ? this.quotesService.updateQuoteAssetsID({ projectId }, ids)
      : this.jobsService.updateJobAssetsID({ projectId }, ids));
    for (const { ID, tarVEXID } of ids) {
      const asset = assets.find(({ id }: ServerRecord) => id && id === ID);
      if (asset) await this.setAssetID(asset, tarVEXID);
    }
  }

  /** Stores the server id of a new asset, and that of its place if the server has put it on the cost centre as well. */
  private async updateAssetDBRecord({ Id, DepartmentAssetID }: ServerRecord, message: ApiMessage): Promise<void> {
    if (!Id) return;
    const { assets, costcenterID, projectId, isQuote } = message.entity!.entityObj;
    const [asset] = assets;
    await this.setAssetID(asset, Id);
    const filters = { assetLocalID: asset.id, costcenterID, projectID: projectId, isQuote };
    const place = await this.places.get({ filters, returnFirst: true });
    if (!place || !DepartmentAssetID) return;
    await this.updateCostCenterAssetDBRecord({ DepartmentAssetId: DepartmentAssetID }, place);
    await this.clearSubjects(message, [{ table: this.places, records: [place] }]);
  }

  private async updateCostCenterAssetDBRecord({ DepartmentAssetId }: ServerRecord, place: ServerRecord): Promise<void> {
    if (!DepartmentAssetId) return;
    place['tarVEXId'] = DepartmentAssetId;
    await this.places.setServerId(place['id'], DepartmentAssetId);
    await this.attachmentDBService.updateIdOfAttachmentRecords(place['id'], DepartmentAssetId, 'assetTestResult');
  }

  private async setAssetID(asset: ServerRecord, tarVEXId: number): Promise<void> {
    asset['tarVEXId'] = tarVEXId;
    await this.assets.setServerId(asset['id'], tarVEXId);
    await this.attachmentDBService.updateIdOfAttachmentRecords(asset['id'], tarVEXId, 'assets');
    await this.places.changeStored({ filters: { assetLocalID: asset['id'] } }, place => (place.assetID = tarVEXId));
  }

  /** Marks the assets of a message as known to the server, except those that another queued message is about. */
  clearDrafts(message: ApiMessage, assets?: ServerRecord[]): Promise<void> {
    const subjects = this.subjectsOf(message);
    return this.clearSubjects(message, assets ? [{ ...subjects[0], records: assets }] : subjects);
  }

  private async clearSubjects(message: ApiMessage, subjects: Subjects[]): Promise<void> {
    const queued = await this.apiMessageDbService.get({ findIn: { entityType: TYPES } });
    const others = queued.filter(({ id }) => id !== message.id).flatMap(other => this.subjectsOf(other));
    for (const { table, records } of subjects) {
      const waiting = others
        .flatMap(other => (other.table === table ? other.records : []))
        .filter(({ isOvertaken }) => !isOvertaken);
      const assets = records.filter(record => !waiting.some(other => isSameAsset(other, record)));
      await table.changeDraftStatusFalse({ assets });
    }
  }

  private subjectsOf({ entityType, entity }: ApiMessage): Subjects[] {
    const record = entity!.entityObj;
    const { id, assetID, placeID, assets } = record;
    if (entityType === 'costcenter-asset') return [{ table: this.places, records: [record] }];
    if (assets) return [{ table: entityType === 'assets-test' ? this.places : this.assets, records: assets }];
    // Changed details are stored with the asset and with its place.
    return [
      { table: this.assets, records: [{ id, tarVEXId: assetID }] },
      { table: this.places, records: [{ id: placeID }] },
    ];
  }

  private forgetOnProject({ projectId, isQuote, assets }: ServerRecord): Promise<void> {
    const isGivenUp = (asset: object) => assets.some((other: ServerRecord) => isSameAsset(other, asset));
    return this.projectTables.for({ isQuote }).forgetAssets(projectId, isGivenUp);
  }

  /**
   * Deletes records that the server will never create, with their attachments, and takes them out of the queued
   * messages.
   */
  private async forget(ids: string[]): Promise<void> {
    if (!ids.length) return;
    await this.assets.delete({ findIn: { id: ids } });
    await this.places.delete({ findIn: { id: ids } });
    await this.attachmentDBService.delete({ findIn: { id: ids } });
    for (const message of await this.apiMessageDbService.get()) {
      const record = message.entity?.entityObj ?? {};
      const all: ServerRecord[] = record['assets'] ?? [];
      const left = all.filter(({ id }) => !ids.includes(id));
      if (ids.includes(record['id']) || (all.length && !left.length)) {
        await this.apiMessageDbService.deleteById(message.id);
      } else if (left.length < all.length) {
        record['assets'] = left;
        message.remake();
        await this.apiMessageDbService.updateRecordByUUID(message);
      }
    }
    // Messages that also waited for the server id of a deleted record may go out now.
    await this.apiMessageDbService.updateWaitingInfoToPendingStatus();
  }
}

/** Puts the server's ids into records. Gives whether all of them have one then. */
async function putIn(
  field: string,
  records: ServerRecord[],
  table: Subjects['table'],
  localId = 'id',
): Promise<boolean> {
  for (const record of records) record[field] ||= (await table.getTarvexIds({ filters: { id: record[localId] } }))[0];
  return records.every(record => record[field]);
}
