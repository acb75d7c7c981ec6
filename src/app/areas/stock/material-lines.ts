import { roundAmount } from '../../base/basics/money';
import { CostCenterMaterial, MATERIAL_TYPE_STOCK } from '../projects/cost-center-material';
import { MaterialUsedEntry } from '../time/schedule';

/** One material on one storage device, as the job card of a day shows it. */
export interface MaterialStorageLine {
  /** A copy of the material. Its `updatedRequired` follows what is counted. */
  material: CostCenterMaterial;
  /** How much was taken from the storage device on that day, with what is submitted already. */
  materialUsed: number;
  /** Whether the line stays visible while the job card hides unused materials. */
  isToggleOn: boolean;
  storageDeviceId: number | null;
  storageName: string | null;
  /** How much is still needed. What was used but isn't submitted yet is not taken off. */
  enterpriseUpdReq: number;
}

/** All lines of one material. */
export interface MaterialGroup {
  tarVEXId: number;
  materialUsedByGroup: number;
  materialRequiredByGroup: number;
  itemOfGroup: MaterialStorageLine;
  countOfStorageDevice: number;
  storageDevice: MaterialStorageLine[];
}

export type LineDevice = Pick<MaterialStorageLine, 'storageDeviceId' | 'storageName'>;

export const lineOf = (material: CostCenterMaterial, device: LineDevice, materialUsed = 0): MaterialStorageLine => ({
  material: { ...material },
  materialUsed,
  isToggleOn: false,
  ...device,
  enterpriseUpdReq: material.updatedRequired,
});

export const groupOf = (lines: MaterialStorageLine[]): MaterialGroup => ({
  tarVEXId: lines[0].material.tarVEXId,
  materialUsedByGroup: sum(lines.map(({ materialUsed }) => materialUsed)),
  materialRequiredByGroup: lines[0].material.updatedRequired,
  itemOfGroup: lines[0],
  countOfStorageDevice: lines.length,
  storageDevice: lines,
});

/** The groups of a job card, sorted by the ids of their materials. */
export function toGroups(lines: MaterialStorageLine[]): MaterialGroup[] {
  const ids = new Set(lines.map(({ material }) => material.tarVEXId));
  return [...ids].sort((a, b) => a - b).map(id => groupOf(lines.filter(({ material }) => material.tarVEXId === id)));
}

/** The groups of which something was used, from whichever device. */
export const groupsInUse = (groups: MaterialGroup[], used: MaterialUsedEntry[]): MaterialGroup[] =>
  groups.flatMap(group => {
    const uses = used.filter(({ tarVEXId }) => tarVEXId === group.tarVEXId);
    const materialUsedByGroup = sum(uses.map(({ usedQty }) => usedQty));
    return materialUsedByGroup > 0 ? { ...group, materialUsedByGroup } : [];
  });

/** What is still needed of a material once all that is used of it, from whichever device, has been submitted. */
export function remaining(needed: number, tarVEXId: number, materialUsed: MaterialUsedEntry[]): number {
  const unsent = materialUsed.filter(use => use.tarVEXId === tarVEXId).map(use => use.usedQty - use.enterpriseQty);
  return Math.max(0, roundQuantity(needed - sum(unsent)));
}

/** A material that the cost centre doesn't list: nobody had foreseen that it would be needed. */
export const unforeseen = (item: {
  tarVEXId: number | null;
  name: string;
  partNo: string;
  isImageAvailable: boolean;
}): CostCenterMaterial => ({
  tarVEXId: item.tarVEXId ?? 0,
  itemName: item.name,
  partNo: item.partNo,
  required: 0,
  type: MATERIAL_TYPE_STOCK,
  billable: true,
  updatedRequired: 0,
  isImageAvailable: item.isImageAvailable,
  preBuildQty: null,
  nonBillableQty: null,
});

/** Removes the tiny errors of calculating with decimals, such as parts of a metre. */
export const roundQuantity = (quantity: number) => roundAmount(quantity, 6);

const sum = (quantities: number[]) => roundQuantity(quantities.reduce((total, quantity) => total + quantity, 0));
