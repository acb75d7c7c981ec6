import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { translatable } from '../../base/basics/translatable';
import { ApiMessage } from '../../base/queue/api-message';
import { ServerRecord } from '../../base/store/server-record';
import { TEST_FAILED, TEST_PASSED } from '../projects/test-result';
import { AssetDBService } from './asset-db.service';
import { AssetTypeDBService } from './asset-type-db.service';

const RESULTS: Record<number, string | undefined> = {
  [TEST_FAILED]: translatable('Failed'),
  [TEST_PASSED]: translatable('Passed'),
};

const MOST_NAMED = 5;

/** Says to people which assets a message is about, and how they were tested. */
@Injectable({ providedIn: 'root' })
export class AssetNamesService {
  private readonly assetDBService = inject(AssetDBService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly translate = inject(TranslateService);

  async describe({ entity }: ApiMessage): Promise<string[]> {
    const record = entity!.entityObj;
    const all: ServerRecord[] = record['assets'] ?? [record];
    const named = await Promise.all(all.slice(0, MOST_NAMED).map(asset => this.withDetails(asset)));
    const types = await this.assetTypeDBService.getNames(named.map(({ assetTypeID }) => assetTypeID));
    const lines = named.map(({ assetTypeID, walkOrder, fields = [], testResult }) => {
      const values = fields.flatMap(({ value }: ServerRecord) => value || []).slice(0, 2);
      const name = `${walkOrder ?? ''}. ${[types.get(assetTypeID) ?? '', ...values].join(', ')}`;
      const result = RESULTS[testResult];
      return result ? `${name}: ${this.translate.instant(result)}` : name;
    });
    return all.length > named.length ? [...lines, `+ ${all.length - named.length}`] : lines;
  }

  /** An asset of a message with its type and fields. If the message has only its id, they are read from the table. */
  private async withDetails(asset: ServerRecord): Promise<ServerRecord> {
    if (asset['fields']) return asset;
    const { tarVEXId, assetID = tarVEXId, id } = asset;
    const known = await (assetID ? this.assetDBService.getBytarVEXId(assetID) : this.assetDBService.getById(id));
    return { ...known, testResult: asset['testResult'] };
  }
}
