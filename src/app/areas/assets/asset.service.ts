import { Injectable, inject } from '@angular/core';
import { FormGroup, ValidatorFn } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { FormValidationService } from '../../base/basics/form-validation.service';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { UserService } from '../../base/server/user.service';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectAsset } from '../projects/project-asset';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { TEST_UNTESTED } from '../projects/test-result';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { isSameAsset } from './asset-results';
import { getLocationAssetCustomFields, mapTestReadings } from './asset-rules';
import { AssetType, FIELD_TYPE_NUMERIC } from './asset-type';
import { AssetTypeDBService } from './asset-type-db.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetResults } from './cost-center-asset-results';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { TestOrigin, isSomebody } from './test-check';

/** An asset in the record of its job or quote, as servers before 19.0 have it, with what its pages add. */
export interface EditedAsset extends Omit<ProjectAsset, 'testedEmployeeID' | 'departmentAssetID'> {
  testedEmployeeID?: number;
  departmentAssetID?: number;
  assetType?: AssetType;
  /** The custom fields with their values. Missing unless the asset is new or its details were changed. */
  customFields?: ServerRecord[];
  displayOrder?: number | null;
  startDate?: string;
  date?: string;
  addToDep?: boolean;
  autoAddServiceLevels?: boolean;
  contractId?: number | null;
  contractName?: string | null;
}

const NOT_SAVED = translatable('Unable to add Asset into background queue, please try again ');

/**
 * Queues every change of an asset for the server and stores it. If that fails, the methods tell the technician and give
 * false, so that the page stays for another try.
 */
@Injectable({ providedIn: 'root' })
export class AssetService {
  private readonly assetDbService = inject(AssetDBService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly eventService = inject(EventService);
  private readonly formValidationService = inject(FormValidationService);
  private readonly messageIntake = inject(ApiMessageIntakeService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  /**
   * Whether the assets of the open card can only be looked at: it isn't being worked on, or audits before the work are
   * missing. Set by the card.
   */
  isReadOnly = false;
  /** Whether only the audits are missing: the card is being worked on, but its assets can't be tested yet. */
  lacksAudits = false;
  /** Settles when all changes are stored. An answer of the server may come earlier, and waits for this. */
  allSaved: Promise<unknown> = Promise.resolve();
  /**
   * The place of an asset on a cost centre that could not be saved. Another try takes its id, so that the asset isn't
   * put there twice.
   */
  private unsaved?: CostCenterAsset;

  submitAssetTestResult(companyId: number, assets: CostCenterAsset[], origin?: TestOrigin): Promise<boolean> {
    return this.queueAndSave(
      this.createAssetEntityObject(assets, companyId, origin).map(entityObj => ({
        entityObj,
        entityType: 'assets-test',
      })),
      () => this.costCenterAssetsDBService.updateAssetTestResults(assets),
    );
  }

  /** Puts an asset of the site on a cost centre, where it is to be tested. Gives null if that can't be saved. */
  async createCostcenterAsset(
    siteAsset: Asset,
    costcenterID: number,
    projectID: number,
    isQuote: boolean,
    companyId: number,
  ): Promise<CostCenterAsset | null> {
    const type = await this.assetTypeDBService.getAssetType(siteAsset.assetTypeID!, companyId);
    const isSamePlace = this.unsaved?.assetLocalID === siteAsset.id && this.unsaved.costcenterID === costcenterID;
    const place = Object.assign(new CostCenterAsset(), isSamePlace && { id: this.unsaved!.id }, {
      tarVEXId: 0,
      assetID: siteAsset.tarVEXId,
      assetLocalID: siteAsset.id,
      costcenterID,
      projectID,
      isQuote: Number(isQuote),
      testReadings: mapTestReadings(type ?? new AssetType()),
      failurePoints: [],
      testResult: TEST_UNTESTED,
      draft: 1,
      companyId,
      assetTypeID: siteAsset.assetTypeID,
      assetTypeName: type?.name,
      serviceLevelID: siteAsset.serviceLevelsID,
      serviceLevelIDs: type?.serviceLevels.map(({ serviceLevelID }) => serviceLevelID) ?? [],
      walkOrder: siteAsset.walkOrder,
      fields: siteAsset.fields,
      contractId: siteAsset.contractId,
      contractName: siteAsset.contractName,
      projectLastDate: siteAsset.lastTestDate ?? '',
      notes: '',
    });
    this.unsaved = place;
    const isAdded = await this.queueAndSave(
      [{ entityObj: place, entityType: 'costcenter-asset', messageId: place.id }],
      () => this.costCenterAssetsDBService.store(place, true),
    );
    if (!isAdded) return null;
    this.unsaved = undefined;
    return place;
  }

  /** Saves one asset of a project. `saveAssetProjectData` must have put it into the project before. */
  submitSingleAsset(
    project: ProjectTS,
    costCenterId: number,
    asset: EditedAsset,
    { messageId, ...origin }: TestOrigin & { messageId?: string } = {},
  ): Promise<boolean> {
    const entityObj = this.createAPIMessage({ ...asset, ...origin }, costCenterId, project);
    return this.submitProjectAssets(project, costCenterId, [asset], { entityObj, messageId });
  }

  /** Saves assets that were all passed at once, without a look at each. */
  submitBulkAssets(project: ProjectTS, costCenterId: number, assets: EditedAsset[]): Promise<boolean> {
    const { tarVEXId: projectId, isQuote, companyId } = project;
    const tests = assets.map(asset => ({ ...asset, date: formatDate(), isUnseen: true }));
    const about = { id: String(costCenterId), projectId, isQuote, companyId, assetCostCenterId: costCenterId };
    const entityObj = new CostCenterAssetResults({ ...about, assets: tests });
    return this.submitProjectAssets(project, costCenterId, assets, { entityObj });
  }

  /** Puts an asset into the project that the pages hand each other. */
  saveAssetProjectData(asset: EditedAsset, project: ProjectTS, costCenterId: number): void {
    const assets = project.getCostCenterAssets(costCenterId) as EditedAsset[];
    const index = assets.findIndex(other => isSameAsset(asset, other));
    if (index < 0) assets.push(asset);
    else assets[index] = asset;
  }

  async saveAssetDetail(asset: EditedAsset, siteId: number): Promise<void> {
    const { tarVEXId, id = '', customFields, displayOrder: walkOrder, contractId, contractName } = asset;
    const atSite = { filters: { [tarVEXId ? 'tarVEXId' : 'id']: tarVEXId || id } };
    if (!tarVEXId && !(await this.assetDbService.getCount(atSite))) {
      await this.assetDbService.store(this.getNewAssetObject(asset, siteId), true);
    } else if (customFields) {
      const fields = getLocationAssetCustomFields(customFields);
      // An asset that comes with a test has the id of its contract, but no name. The stored contract then stays as it
      // is.
      const contract = contractName === undefined ? {} : { contractId, contractName };
      const details = { fields, walkOrder, ...contract, draft: 1 };
      await this.assetDbService.changeStored(atSite, record => Object.assign(record, details));
    }
  }

  getNewAssetObject(asset: EditedAsset, locationID: number): Asset {
    const { id, assetTypeID, displayOrder: walkOrder = null, contractId = null, contractName = null } = asset;
    const fields = getLocationAssetCustomFields(asset.customFields);
    const startDate = formatDate();
    const about = { id, locationID, assetTypeID, startDate, walkOrder, fields, contractId, contractName };
    return Object.assign(new Asset(), { ...about, removed: 0 });
  }

  /** An asset of the site as the record of a project holds it, still untested. */
  createNewAssetDepartmentObject(siteAsset: Asset, costcenterId: number, type: AssetType): EditedAsset {
    return {
      costcenterId,
      tarVEXId: siteAsset.tarVEXId ?? 0,
      id: siteAsset.id,
      serviceLevelID: 0,
      assetTypeID: siteAsset.assetTypeID!,
      testReading: mapTestReadings(type),
      failurePoints: [],
      notes: '',
      testResult: null,
      hasEdit: true,
      addToDep: true,
      contractId: siteAsset.contractId ?? 0,
      contractName: siteAsset.contractName ?? '',
      projectLastDate: siteAsset.lastTestDate ?? '',
    };
  }

  createAPIMessage(asset: EditedAsset, assetCostCenterId: number, project: ProjectTS): CostCenterAssetResults {
    const { tarVEXId: projectId, isQuote, companyId } = project;
    const id = String(asset.tarVEXId || asset.id);
    const { contractId = null } = asset;
    return new CostCenterAssetResults({
      id,
      projectId,
      isQuote,
      assetCostCenterId,
      companyId,
      contractId,
      assets: [asset],
    });
  }

  /** Whether somebody other than the user has tested the asset. The user can look at such a test, but not change it. */
  async isTestedByUser(testedEmployeeID: number | null): Promise<boolean> {
    return isSomebody(testedEmployeeID) && testedEmployeeID !== (await this.userService.getEmployeeId());
  }

  getFormValidatorsForCustomField({ mandatory, type }: ServerRecord, allowNegative = false): ValidatorFn[] {
    return [
      ...(mandatory ? [this.formValidationService.mandatory()] : []),
      ...(type === FIELD_TYPE_NUMERIC ? [this.formValidationService.numericFieldValidator(allowNegative)] : []),
    ];
  }

  /** Shows what is wrong at each field, and a message that some fields are wrong. */
  handleInvalidFormSubmission(
    form: FormGroup,
    message = this.translate.instant('Some fields have not been filled correctly.'),
  ): void {
    form.markAllAsTouched();
    void this.toastService.presentToast(message);
  }

  publishEventAfterAssetApiRequest(): void {
    this.eventService.publish('EVENT_ASSET_UPDATED');
    this.eventService.publish('SAVE_CHANGES');
  }

  private createAssetEntityObject(
    assets: CostCenterAsset[],
    companyId: number,
    origin?: TestOrigin,
  ): CostCenterAssetResults[] {
    if (!assets.length) return [];
    const [{ costcenterID, projectID: projectId, isQuote }] = assets;
    return [
      new CostCenterAssetResults({
        id: String(costcenterID),
        projectId,
        isQuote: !!isQuote,
        assetCostCenterId: costcenterID,
        companyId,
        assets: assets.map(asset => ({ ...asset, ...origin })),
      }),
    ];
  }

  private submitProjectAssets(
    project: ProjectTS,
    costCenterId: number,
    assets: EditedAsset[],
    results: MessageConfiguration,
  ): Promise<boolean> {
    return this.queueAndSave([{ ...results, entityType: 'assets' }], async () => {
      await this.projectTables.for(project).saveOnlyAssetsToLocalDB(project, costCenterId);
      for (const asset of assets) await this.saveAssetDetail(asset, Number(project.siteId));
    });
  }

  async queueAndSave(configurations: MessageConfiguration[], save: () => Promise<unknown>): Promise<boolean> {
    const saving = this.messageIntake.save(configurations, save, NOT_SAVED);
    this.allSaved = Promise.all([this.allSaved, saving]);
    const isSaved = await saving;
    if (isSaved) this.publishEventAfterAssetApiRequest();
    return isSaved;
  }
}
