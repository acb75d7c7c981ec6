import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenterMaterial, readMaterial } from './cost-center-material';
import { MobileStatusLog } from './mobile-status-log';
import { ProjectAsset, readAsset } from './project-asset';

/** What time, materials, tests, audits and mobile statuses of a job or quote are recorded on. A plain record. */
export interface ProjectCostCenter {
  tarVEXId: number;
  siteID: number;
  /** The cost centre of the company's setup that it is based on. */
  departmentId: number;
  name: string;
  notes: string;
  departmentNotes: string;
  isOptional: boolean;
  /** Lists by date from a server whose mobile API is older than 12.0. */
  purchaseOrders: ServerRecord[] | Record<string, ServerRecord[]>;
  /** Those of a job. */
  materials: CostCenterMaterial[];
  /** As the server sends them, for billing. */
  stockMaterials: ServerRecord[];
  totals: ServerRecord;
  labour: ServerRecord[];
  /** Plain records, too, once they come from the store. */
  mobileStatusLogs: MobileStatusLog[];
  assets: ProjectAsset[];
  sectionId: number;
  sectionName: string;
  /** -1 where there is none, as `itemTaxRateID`. */
  labourTaxRateID: number;
  itemTaxRateID: number;
  isLocked: boolean;
  isMembership: boolean;
  isLabourTimeMatched: boolean | null;
  alreadyInvoiced: number | null;
  siteName: string;
  siteAddress: string;
  /** Whether the technician may work in it. */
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
  // The server names the two the other way round.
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
