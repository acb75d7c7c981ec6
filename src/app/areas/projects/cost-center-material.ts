import { ServerRecord } from '../../base/store/server-record';

/** Material that is taken from a storage device, such as a van. */
export const MATERIAL_TYPE_STOCK = 1;
/** The scope of works lists only materials whose type is below this number. */
export const MATERIAL_TYPE_SCOPE_LIMIT = 4;

/** What a cost centre of a job needs of one item. */
export interface CostCenterMaterial {
  tarVEXId: number;
  itemName: string;
  partNo: string;
  required: number;
  type: number;
  billable: boolean;
  /** How much of the item is still to be used. */
  updatedRequired: number;
  isImageAvailable: boolean;
  /** The part of `required` that pre-builds need. */
  preBuildQty: number | null;
  /** The part of `required` that the customer isn't billed for. */
  nonBillableQty: number | null;
}

export const readMaterial = (material: ServerRecord): CostCenterMaterial => ({
  tarVEXId: material.ItemID,
  itemName: material.ItemName,
  partNo: material.PartNo,
  required: Number(material.Required ?? 0),
  type: material.Type,
  billable: material.Billable,
  updatedRequired: Number(material.UpdatedRequired ?? 0),
  isImageAvailable: material.IsImageAvailable,
  preBuildQty: Number(material.preBuildQTY) || null,
  nonBillableQty: Number(material.NonBillable) || null,
});
