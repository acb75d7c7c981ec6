import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { StockMaterialOptions } from '../../base/basics/message-configuration';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { CatalogueItem } from '../prices/catalogue-item';
import { CostCenterMaterial, MATERIAL_TYPE_SCOPE_LIMIT, MATERIAL_TYPE_STOCK } from '../projects/cost-center-material';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { Schedule } from '../time/schedule';
import {
  LineDevice,
  MaterialGroup,
  MaterialStorageLine,
  groupOf,
  lineOf,
  remaining,
  roundQuantity,
  unforeseen,
} from './material-lines';
import { StockItem } from './stock-item';
import { StorageDevicesService } from './storage-devices.service';

/**
 * What a technician takes from vans and warehouses for a cost centre. A schedule holds what was used on its day and how
 * much of that was submitted, the cost centre what is still needed.
 */
@Injectable({ providedIn: 'root' })
export class JobMaterialsService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly configService = inject(ConfigService);
  private readonly eventService = inject(EventService);
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly logService = inject(LogService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly storageDevicesService = inject(StorageDevicesService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /** The materials of a cost centre. They are no copies: whoever changes them changes the project. */
  getMaterials(project: ProjectTS, costCenterId: number | null): CostCenterMaterial[] {
    return project.getCostCenterById(costCenterId)?.materials ?? [];
  }

  /** What was planned besides the pre-builds: first what is billed, then what isn't. */
  getScopeOfWorkMaterials(project: ProjectTS, costCenterId: number | null): CostCenterMaterial[] {
    const billed: CostCenterMaterial[] = [];
    const notBilled: CostCenterMaterial[] = [];
    for (const material of this.getMaterials(project, costCenterId)) {
      const free = material.nonBillableQty ?? 0;
      const required = roundQuantity(material.required - (material.preBuildQty ?? 0) - free);
      (free || material.billable ? billed : notBilled).push({ ...material, required });
      if (free) notBilled.push({ ...material, required: free, billable: false });
    }
    return [...billed, ...notBilled].filter(({ required, type }) => required > 0 && type < MATERIAL_TYPE_SCOPE_LIMIT);
  }

  /**
   * The materials of a card, with a line for each storage device that something was taken from. A planned material that
   * wasn't used has one line, for the default device.
   */
  async getStockMaterial(project: ProjectTS, schedule: Schedule): Promise<MaterialStorageLine[]> {
    const planned = this.getStockMaterials(project, schedule);
    const added = schedule.getNewItem().filter(item => !planned.some(isSameItem(item)));
    const ownDevice = await this.getDevice(await this.getDefaultStorageId(project.companyId));
    const lines: MaterialStorageLine[] = [];
    for (const material of [...planned, ...added]) {
      const uses = schedule.materialUsed.filter(isSameItem(material));
      for (const { storageDeviceId, usedQty } of uses)
        lines.push(lineOf(material, await this.getDevice(storageDeviceId), usedQty));
      if (!uses.length && planned.includes(material)) lines.push(lineOf(material, ownDevice));
    }
    updateRemaining(lines, schedule);
    return lines;
  }

  /** Adds an item from stock or from the catalogue to `groups`, which it changes and gives back. */
  async addItemToMaterials(
    item: StockItem | CatalogueItem,
    quantity: number,
    schedule: Schedule,
    groups: MaterialGroup[],
    companyId: number | null,
  ): Promise<MaterialGroup[]> {
    const device = await this.getDevice(await this.getStorage(item, companyId));
    let group = groups.find(isSameItem(item));
    if (!group) {
      const material = unforeseen(item);
      schedule.setNewItem([...schedule.getNewItem(), material]);
      groups.push((group = groupOf([lineOf(material, device)])));
    }
    const { itemOfGroup: first, storageDevice: lines } = group;
    let line = lines.find(({ storageDeviceId }) => storageDeviceId === device.storageDeviceId);
    if (!line && !first.materialUsed) {
      // The first line of the group is still unused. It now stands for the new device, so that no second line is
      // needed.
      schedule.setMaterialUsedByDevice(schedule.materialUsed.filter(use => use !== findUse(first, schedule)));
      line = Object.assign(first, device);
    }
    if (!line) lines.push((line = { ...first, ...device, material: { ...first.material }, materialUsed: 0 }));
    this.setUsed(line, line.materialUsed + quantity, schedule, group);
    return groups;
  }

  async getStorage(item: StockItem | CatalogueItem, companyId: number | null): Promise<number | null> {
    return item instanceof StockItem ? item.storageDeviceId : this.getDefaultStorageId(companyId);
  }

  /** The technician's own device, or the one that the company has set. */
  async getDefaultStorageId(companyId: number | null): Promise<number | null> {
    const device = await this.userService.getStorageDevice();
    // Older versions stored the id of the device as text, either alone or as the `id` of a record.
    const own = Number(device?.id ?? device);
    if (own) return own;
    const isShared = await this.configService.isSharedDefaults();
    const filters = { isDefault: true, ...(!isShared && { companyId }) };
    return (await this.storageDevicesService.get({ filters, returnFirst: true }))?.tarVEXId ?? null;
  }

  async getDeviceName(storageDeviceId: number | null): Promise<string | null> {
    if (!storageDeviceId) return null;
    return (await this.storageDevicesService.getBytarVEXId(storageDeviceId))?.name ?? null;
  }

  /** Counts one more as used, or sets the quantity that was typed. */
  addOne(line: MaterialStorageLine, quantity: number | undefined, schedule: Schedule, group: MaterialGroup): void {
    this.setUsed(line, quantity ?? line.materialUsed + 1, schedule, group);
  }

  /**
   * Counts one less as used. Gives false if everything that was used is submitted already, and undefined if nothing was
   * used.
   */
  subOne(line: MaterialStorageLine, schedule: Schedule, group: MaterialGroup): boolean | undefined {
    if (!line.materialUsed) return undefined;
    if (!this.checkUpdateRequiredNeeded(line, schedule)) return false;
    this.setUsed(line, line.materialUsed - 1, schedule, group);
    return true;
  }

  /** Whether some of what was used on this line is still to be submitted. */
  checkUpdateRequiredNeeded(line: MaterialStorageLine, schedule: Schedule): boolean {
    const { usedQty = 0, enterpriseQty = 0 } = findUse(line, schedule) ?? {};
    return usedQty > enterpriseQty;
  }

  /** Works out the group from its lines again, for example after one of its fields was emptied. */
  resetItemValue(group: MaterialGroup): void {
    Object.assign(group, groupOf(group.storageDevice));
  }

  /**
   * Queues materials that were used and not submitted yet. Use a copy of the schedule, because the technician may go on
   * counting. Then pass the copy to `saveMaterials`, and store it.
   */
  async createStockMaterialMessage(schedule: Schedule, otherData: StockMaterialOptions): Promise<void> {
    await this.countQueued(schedule);
    await this.intake.updateAndProcessApiMessageConfs({
      entityObj: schedule,
      entityType: 'stock-material',
      otherData,
    });
  }

  /** Counts materials as reported if their message is queued already. The app may have ended before it stored that. */
  async countQueued(schedule: Schedule): Promise<void> {
    const filters = { entityId: schedule.getKey(), entityType: 'stock-material' };
    for (const { entity } of await this.apiMessageDbService.get({ filters }))
      schedule.countAsReported(entity!.entityObj as Schedule);
  }

  /** Describes to the technician which materials a message reports. */
  async describe({ entity, messageType }: ApiMessage): Promise<string[]> {
    const schedule = entity!.entityObj as Schedule;
    const { associatedId, projectId } = schedule;
    const table = this.projectTables.for({ isQuote: messageType === 'Quote' });
    const project = await table.getBytarVEXId(projectId!);
    const known = [...schedule.getNewItem(), ...(project ? this.getMaterials(project, associatedId) : [])];
    return schedule.materialUsed
      .map(use => ({ quantity: roundQuantity(use.usedQty - use.enterpriseQty), item: known.find(isSameItem(use)) }))
      .filter(({ quantity }) => quantity)
      .map(({ quantity, item }) => `${quantity} x ${item?.itemName ?? this.translate.instant('Material')}`);
  }

  /** Marks the materials of a schedule as submitted, after their message was queued. */
  async saveMaterials(
    project: ProjectTS,
    schedule: Schedule,
    projects: { saveProject(project: ProjectTS): Promise<unknown> },
  ): Promise<void> {
    const planned = this.getStockMaterials(project, schedule);
    for (const material of planned)
      material.updatedRequired = remaining(material.updatedRequired, material.tarVEXId, schedule.materialUsed);
    // Work past midnight is on two schedules with the same new items. The first schedule may have added them to the
    // cost centre already.
    const added = schedule.getNewItem().filter(item => !planned.some(isSameItem(item)));
    this.getMaterials(project, schedule.associatedId).push(...added);
    schedule.setNewItem([]);
    schedule.setMaterialUsedByDevice(schedule.materialUsed.map(use => ({ ...use, enterpriseQty: use.usedQty })));
    try {
      await projects.saveProject(project);
    } catch (error) {
      // The message is queued. The schedule must be stored all the same, or its materials would be reported again.
      this.logService.err(`saveMaterials() project ${project.tarVEXId}`, error);
    }
  }

  private getStockMaterials(project: ProjectTS, { associatedId }: Schedule): CostCenterMaterial[] {
    return this.getMaterials(project, associatedId).filter(({ type }) => type === MATERIAL_TYPE_STOCK);
  }

  private async getDevice(storageDeviceId: number | null): Promise<LineDevice> {
    return { storageDeviceId, storageName: await this.getDeviceName(storageDeviceId) };
  }

  /** Sets how much was used on a line. What is submitted already can't be taken back here. */
  private setUsed(line: MaterialStorageLine, quantity: number, schedule: Schedule, group: MaterialGroup): void {
    const known = findUse(line, schedule);
    const enterpriseQty = known?.enterpriseQty ?? 0;
    line.materialUsed = Math.max(roundQuantity(quantity), enterpriseQty);
    const { storageDeviceId, materialUsed: usedQty } = line;
    const use = { tarVEXId: group.tarVEXId, storageDeviceId, usedQty, enterpriseQty };
    const uses = schedule.materialUsed;
    schedule.setMaterialUsedByDevice(known ? uses.map(other => (other === known ? use : other)) : [...uses, use]);
    updateRemaining(group.storageDevice, schedule);
    this.resetItemValue(group);
    this.eventService.publish('SAVE_CHANGES');
  }
}

interface Item {
  tarVEXId: number | null;
}

const isSameItem =
  ({ tarVEXId }: Item) =>
  (other: Item) =>
    other.tarVEXId === tarVEXId;

const findUse = ({ material, storageDeviceId }: MaterialStorageLine, { materialUsed }: Schedule) =>
  materialUsed.find(use => use.tarVEXId === material.tarVEXId && use.storageDeviceId === storageDeviceId);

function updateRemaining(lines: MaterialStorageLine[], { materialUsed }: Schedule): void {
  for (const { material, enterpriseUpdReq } of lines)
    material.updatedRequired = remaining(enterpriseUpdReq, material.tarVEXId, materialUsed);
}
