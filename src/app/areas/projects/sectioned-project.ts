import { readDate } from '../../base/basics/dates';
import { flag, list, local, model, number, value } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { MobileStatusLog } from './mobile-status-log';
import { AssetIds, ProjectAsset, assetIdsOf } from './project-asset';
import { ProjectCostCenter } from './project-cost-center';
import { ProjectMembership, ProjectSection, readSections } from './project-section';
import { TEST_FAILED, TEST_NOTEST, TEST_PASSED } from './test-result';

/** What a schedule reports of used materials. */
interface UnsentReport {
  associatedId: number | null;
  materialUsed: { tarVEXId: number; usedQty: number; enterpriseQty: number }[];
}

/** Who is scheduled on a project on one day. */
interface ProjectTechnicians {
  date: string;
  technicians: number[];
  plants?: number[];
}

/** The `associatedId` of a schedule may be missing. No cost centre matches a missing id. */
type CostCenterId = number | null | undefined;

/** The sections and cost centres of a job or quote, with what is recorded on them. The base of `ProjectTS`. */
export class SectionedProject extends model(
  {
    companyId: number('CompanyId', null),
    isQuote: flag('IsQuote'),
    // Must stand below `companyId` and `isQuote`, because reading the cost centres needs them.
    sections: value<ProjectSection[]>('Sections', []),
    projectMembership: local<ProjectMembership>().as('MembershipDetails'),
    projectTechnicians: list<ProjectTechnicians>('ProjectTechnicians'),
  },
  'setSections',
) {
  setSections(record: ServerRecord | null): void {
    const { sections, membership } = readSections(record, this);
    this.sections = sections;
    this.projectMembership = membership;
  }

  setNewSection(sections: ProjectSection | ProjectSection[]): void {
    this.sections = this.sections.concat(sections);
  }

  getSectionData(sectionId: number): ProjectSection | undefined {
    return this.sections.find(({ tarVEXId }) => tarVEXId === sectionId);
  }

  getSectionName(costCenterId: CostCenterId): string | undefined {
    return this.sections.findLast(({ costCenters }) => costCenters.some(({ tarVEXId }) => tarVEXId === costCenterId))
      ?.name;
  }

  getCostCenters(): ProjectCostCenter[] {
    return this.sections.flatMap(({ costCenters }) => costCenters);
  }

  getCostcentersIDs(): number[] {
    return this.getCostCenters().map(({ tarVEXId }) => tarVEXId);
  }

  isMultipleCostCenter(): boolean {
    return this.getCostCenters().length > 1;
  }

  getCostCenterById(costCenterId: CostCenterId): ProjectCostCenter | null {
    return this.getCostCenters().find(({ tarVEXId }) => tarVEXId === costCenterId) ?? null;
  }

  getCostCenterPurchaseOrders(costCenterId: CostCenterId): ProjectCostCenter['purchaseOrders'] {
    return this.getCostCenterById(costCenterId)?.purchaseOrders ?? [];
  }

  getCostCenterSiteID(costCenterId: CostCenterId): number | null {
    return this.getCostCenterById(costCenterId)?.siteID ?? null;
  }

  getCostCenterDepartmentID(costCenterId: CostCenterId): number | null {
    return this.getCostCenterById(costCenterId)?.departmentId ?? null;
  }

  /** Without an id, `isOnlyOne` gives the name of the project's only cost centre. */
  getCostCenterName(costCenterId?: CostCenterId | string, isOnlyOne = false): string | null {
    return costCenterId || isOnlyOne ? (this.getCostCenterOrOnlyOne(costCenterId)?.name ?? null) : null;
  }

  getCostCenterNote(costCenterId?: CostCenterId | string, isDepartment = false): string | null {
    return this.getCostCenterOrOnlyOne(costCenterId)?.[isDepartment ? 'departmentNotes' : 'notes'] ?? null;
  }

  /** Counts the materials of a report that never reaches the server as still needed. */
  needAgain({ associatedId, materialUsed }: UnsentReport): void {
    for (const material of this.getCostCenterById(associatedId)?.materials ?? [])
      for (const { tarVEXId, usedQty, enterpriseQty } of materialUsed)
        if (tarVEXId === material.tarVEXId)
          material.updatedRequired = Math.min(material.required, material.updatedRequired + usedQty - enterpriseQty);
  }

  addMobileStatusLog(costCenterId: CostCenterId, log: MobileStatusLog): void {
    for (const { tarVEXId, mobileStatusLogs } of this.getCostCenters())
      if (tarVEXId === costCenterId) mobileStatusLogs.push(log);
  }

  /** The status that a cost centre had last on a day. */
  getMobileStatusId(costCenterId: CostCenterId, day: string): number | '' | null {
    const logs = this.getCostCenterById(costCenterId)?.mobileStatusLogs ?? [];
    const ofDay = logs.filter(({ jobCardDate }) => jobCardDate === day);
    // Sorted by time, because a log that was made without a signal is listed behind later ones.
    return sortedBy(ofDay, [({ date }) => readDate(date).valueOf()]).at(-1)?.statusId ?? null;
  }

  getCostCenterAssets(costCenterId: CostCenterId): ProjectAsset[] {
    return this.getCostCenterById(costCenterId)?.assets ?? [];
  }

  getCostCenterModifiedAssets(costCenterId: CostCenterId): ProjectAsset[] {
    return this.getCostCenterAssets(costCenterId).filter(({ hasEdit }) => hasEdit);
  }

  getProjectAssets(): ProjectAsset[] {
    return this.getCostCenters().flatMap(({ assets }) => assets);
  }

  getAssetIds(assets = this.getProjectAssets()): AssetIds {
    return assetIdsOf(assets);
  }

  /**
   * `assetId` is the server id of the asset, or its local id if it has none. The same goes for the next two functions.
   */
  passProjectAsset(assetId: number | string, costCenterId: CostCenterId): void {
    this.setTestResult(assetId, costCenterId, TEST_PASSED);
  }

  failProjectAsset(assetId: number | string, costCenterId: CostCenterId): void {
    this.setTestResult(assetId, costCenterId, TEST_FAILED);
  }

  untestProjectAsset(assetId: number | string, costCenterId: CostCenterId): void {
    this.setTestResult(assetId, costCenterId, TEST_NOTEST);
  }

  isProjectAssetsChanged(): boolean {
    return this.getProjectAssets().some(({ hasEdit }) => hasEdit);
  }

  resetProjectAssetStatus(): void {
    for (const asset of this.getProjectAssets()) asset.hasEdit = false;
  }

  getOtherProjectTechniciansByScheduledDate(day: string): ProjectTechnicians | undefined {
    return this.projectTechnicians.find(({ date }) => date === day);
  }

  /**
   * Finds a cost centre by its id, which pages may hold as text. Without an id, gives the project's only cost centre.
   */
  private getCostCenterOrOnlyOne(costCenterId?: CostCenterId | string): ProjectCostCenter | undefined {
    const costCenters = this.getCostCenters();
    if (costCenterId) return costCenters.findLast(({ tarVEXId }) => tarVEXId === Number(costCenterId));
    return costCenters.length === 1 ? costCenters[0] : undefined;
  }

  private setTestResult(assetId: number | string, costCenterId: CostCenterId, testResult: number | null): void {
    for (const asset of this.getCostCenterAssets(costCenterId))
      // A tester id of -1 stands for nobody: the test is no longer that of whoever tested before.
      if ((asset.tarVEXId || asset.id) === assetId)
        Object.assign(asset, { testResult, testedEmployeeID: -1, hasEdit: true });
  }
}
