import { ServerRecord } from '../../base/store/server-record';

/** Drawn from a storage device. */
export const MATERIAL_TYPE_STOCK = 1;
/** The scope of works lists the types below it. */
export const MATERIAL_TYPE_SCOPE_LIMIT = 4;

/** What a cost centre of a job needs of one item. */
export interface CostCenterMaterial {
  tarVEXId: number;
  itemName: string;
  partNo: string;
  required: number;
  type: number;
  billable: boolean;
  /** Still to be used. */
  updatedRequired: number;
  isImageAvailable: boolean;
  /** The part of `required` that pre-builds need. */
  preBuildQty: number | null;
  /** The part of `required` that isn't billed. */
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
