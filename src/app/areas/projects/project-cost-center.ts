import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenterMaterial, readMaterial } from './cost-center-material';
import { MobileStatusLog } from './mobile-status-log';
import { ProjectAsset, readAsset } from './project-asset';

/**
 * The part of a job or quote on which time, materials, tests, audits and mobile statuses are recorded. This is a plain
 * record, not a model.
 */
export interface ProjectCostCenter {
  tarVEXId: number;
  siteID: number;
  /** The id of the `SetupCostCenter` that this cost centre is based on. */
  departmentId: number;
  name: string;
  notes: string;
  departmentNotes: string;
  isOptional: boolean;
  /** The purchase orders of the cost centre. Servers before mobile API 12.0 send a list for each date. */
  purchaseOrders: ServerRecord[] | Record<string, ServerRecord[]>;
  /** The materials that a job needs. A quote has none here. */
  materials: CostCenterMaterial[];
  /** The materials as the server sends them, for billing. */
  stockMaterials: ServerRecord[];
  totals: ServerRecord;
  labour: ServerRecord[];
  /** Once stored and read again, the logs are plain records without the functions of the model. */
  mobileStatusLogs: MobileStatusLog[];
  assets: ProjectAsset[];
  sectionId: number;
  sectionName: string;
  /** The id of the tax rate for labour, or -1 if there is none. The same goes for `itemTaxRateID`. */
  labourTaxRateID: number;
  itemTaxRateID: number;
  isLocked: boolean;
  isMembership: boolean;
  isLabourTimeMatched: boolean | null;
  alreadyInvoiced: number | null;
  siteName: string;
  siteAddress: string;
  /** Whether the technician may work in this cost centre. */
  hasEmployeeAccess?: boolean;
}

export interface CostCenterOwner {
  companyId: number | null;
  isQuote: boolean;
}

export const readCostCenter = (
  tarVEXId: number,
  department: ServerRecord,
  section: { tarVEXId: number; name: string },
  { companyId, isQuote }: CostCenterOwner,
): ProjectCostCenter => ({
  tarVEXId,
  siteID: department.SiteID,
  departmentId: department.DepartmentID,
  name: department.DepartmentName,
  // The server has the two names the other way round: what it calls `Notes` are the `departmentNotes` here.
  notes: department.DepartmentNotes,
  departmentNotes: department.Notes,
  isOptional: department.IsOptional,
  purchaseOrders: department.PurchaseOrders || [],
  materials: isQuote ? [] : (department.Materials || []).map(readMaterial),
  stockMaterials: department.StockMaterials ?? department.Materials ?? [],
  totals: department.Totals,
  labour: department.Labour,
  mobileStatusLogs: (department.MobileStatusLogs || []).map((log: ServerRecord) =>
    Object.assign(fromServer(MobileStatusLog, log), { costCenterId: tarVEXId, companyId }),
  ),
  assets: (department.Assets || []).map((asset: ServerRecord) => readAsset(asset, tarVEXId)),
  sectionId: section.tarVEXId,
  sectionName: section.name,
  labourTaxRateID: department.LabourTaxRateID || -1,
  itemTaxRateID: department.ItemTaxRateID || -1,
  isLocked: department.IsLocked ?? false,
  isMembership: department.IsMembership,
  isLabourTimeMatched: department.IsLabourTimeMatched || null,
  alreadyInvoiced: department.AlreadyInvoiced || null,
  siteName: department.SiteName ?? '',
  siteAddress: department.SiteAddress ?? '',
});
