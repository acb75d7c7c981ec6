import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Scanned } from '../../../areas/assets/asset-rules';
import { AssetTest, ServiceLevelChoice } from '../../../areas/assets/asset-test';
import { RecordWithAttachments } from '../../../areas/attachments/record-attachments.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ServerRecord } from '../../../base/store/server-record';
import { toField } from '../../../components/asset-list/asset-row';

/** What both generations say of an asset in the same words. */
export interface RoundAsset {
  assetTypeName?: string;
  walkOrder?: number | null;
  testedEmployeeID?: number | null;
  /** Its list shows it as untested, for the end of the app has cut its test short. */
  isInterrupted?: boolean;
}

/** An asset as the pages show it, with the test that is being recorded. */
export interface AssetOnTest<Asset = RoundAsset> {
  asset: Asset;
  typeName: string;
  /** The first of what describes it. */
  fields: { name: string; value: string }[];
  attachments: Pick<RecordWithAttachments, 'tarVEXId' | 'id'>;
  /** Missing where the type is neither on the device nor to be had. */
  test?: AssetTest;
}

/**
 * A technician's round through the assets of a cost centre. Servers before 19.0 keep them in the record of the job or quote,
 * later ones by themselves: two generations of pages, which differ in this alone.
 */
export abstract class AssetRound<Asset extends RoundAsset = RoundAsset> {
  private readonly translate = inject(TranslateService);
  protected readonly navParamsService = inject(NavParamsService);

  /** The end of the addresses of its pages. */
  abstract readonly generation: '' | '-v2';

  /** Under which name they tell each other the company. */
  abstract readonly companyParam: 'companyId' | 'companyID';

  /** Known from the start on: what opens above the page may leave parameters of its own behind. */
  companyId = 0;

  /** What the history of tests is found by. */
  abstract getServerId(asset: Asset): number | null;

  /** Under which its test outlives the end of the app: the first, but the others may have been in use before. */
  abstract getUnsavedIds(asset: Asset): string[];

  /** Reads what the page was opened with, and gives the asset to begin with. */
  abstract start(): Asset;

  abstract open(asset: Asset): Promise<AssetOnTest<Asset>>;

  /** What follows the asset that was opened last. */
  abstract next(): Promise<Asset | undefined>;

  abstract find(code: string): Promise<Scanned<Asset>>;

  /** How the list is told to show what was found by a barcode. */
  abstract paramsOfSearch(code: string, found: Asset[]): object;

  abstract paramsOfDetails(asset: Asset): object;

  /** Shows what was changed on the page with the details. */
  abstract updateDetails(shown: AssetOnTest<Asset>): void;

  /** False where it could not be kept, which the technician was told. */
  abstract save(asset: Asset, test: AssetTest): Promise<boolean>;

  /** Whether it is on a cost centre. */
  canTest(_asset: Asset): boolean {
    return true;
  }

  protected withNone(serviceLevels: ServerRecord[]): ServiceLevelChoice[] {
    const none = { serviceLevelID: 0, serviceLevelName: this.translate.instant('No service level.') };
    return [none, ...(serviceLevels as ServiceLevelChoice[])];
  }
}

/** The first two, of which a small phone shows one. */
export const shownFields = (fields: ServerRecord[]): AssetOnTest['fields'] =>
  fields.slice(0, 2).map(({ name, value }) => toField(name, value));
