import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Scanned } from '../../../areas/assets/asset-rules';
import { AssetTest, ServiceLevelChoice } from '../../../areas/assets/asset-test';
import { RecordWithAttachments } from '../../../areas/attachments/record-attachments.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ServerRecord } from '../../../base/store/server-record';
import { toField } from '../../../components/asset-list/asset-row';

/** The fields of an asset that have the same names in both generations of pages. */
export interface RoundAsset {
  assetTypeName?: string;
  walkOrder?: number | null;
  testedEmployeeID?: number | null;
  /** Whether the app was ended during a test of this asset. The list then shows it as untested. */
  isInterrupted?: boolean;
}

/** An asset as the pages show it, with the test that is being recorded. */
export interface AssetOnTest<Asset = RoundAsset> {
  asset: Asset;
  typeName: string;
  /** The first fields that describe the asset. */
  fields: { name: string; value: string }[];
  attachments: Pick<RecordWithAttachments, 'tarVEXId' | 'id'>;
  /** Missing if the asset's type is not on the device and can't be downloaded. */
  test?: AssetTest;
}

/**
 * A technician's round through the assets of a cost centre. Its pages come in two generations: servers before 19.0 keep
 * assets in the record of the job or quote, later ones in records of their own.
 */
export abstract class AssetRound<Asset extends RoundAsset = RoundAsset> {
  private readonly translate = inject(TranslateService);
  protected readonly navParamsService = inject(NavParamsService);

  /** The suffix in the addresses of these pages: empty for servers before 19.0, `-v2` for later ones. */
  abstract readonly generation: '' | '-v2';

  /** The name of the parameter by which these pages tell each other the company. */
  abstract readonly companyParam: 'companyId' | 'companyID';

  /** The company of the project, read once at the start: pages that open above may leave other parameters behind. */
  companyId = 0;

  /** The id by which the server finds earlier tests of the asset. */
  abstract getServerId(asset: Asset): number | null;

  /**
   * The ids under which an unsaved test of the asset is kept. New entries use the first. Older ones may have another.
   */
  abstract getUnsavedIds(asset: Asset): string[];

  /** Reads what the page was opened with, and gives the asset to begin with. */
  abstract start(): Asset;

  abstract open(asset: Asset): Promise<AssetOnTest<Asset>>;

  /** The asset after the one that was opened last. */
  abstract next(): Promise<Asset | undefined>;

  abstract find(code: string): Promise<Scanned<Asset>>;

  /** The parameters with which the list shows what was found by a barcode. */
  abstract paramsOfSearch(code: string, found: Asset[]): object;

  abstract paramsOfDetails(asset: Asset): object;

  /** Shows what was changed on the page with the details. */
  abstract updateDetails(shown: AssetOnTest<Asset>): void;

  /** Saves a test, or tells the technician why that failed. */
  abstract save(asset: Asset, test: AssetTest): Promise<boolean>;

  /** Whether the asset can be tested. For that it must be on a cost centre. */
  canTest(_asset: Asset): boolean {
    return true;
  }

  protected withNone(serviceLevels: ServerRecord[]): ServiceLevelChoice[] {
    const none = { serviceLevelID: 0, serviceLevelName: this.translate.instant('No service level.') };
    return [none, ...(serviceLevels as ServiceLevelChoice[])];
  }
}

/** The first two fields of an asset. A small phone only shows one of them. */
export const shownFields = (fields: ServerRecord[]): AssetOnTest['fields'] =>
  fields.slice(0, 2).map(({ name, value }) => toField(name, value));
