import { Pipe, PipeTransform, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AssetTypeAPIService } from '../../areas/assets/asset-type-api.service';
import { AssetTypeDBService } from '../../areas/assets/asset-type-db.service';
import { NetworkService } from '../../base/device/network.service';

/** The name of an asset type, which is downloaded when it is missing. For the async pipe. */
@Pipe({ name: 'assetTypeName' })
export class AssetTypeNamePipe implements PipeTransform {
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly assetTypeDBService = inject(AssetTypeDBService);
  private readonly networkService = inject(NetworkService);

  async transform(assetTypeId: number | null | undefined, companyId: number): Promise<string> {
    const find = () => this.assetTypeDBService.getAssetType(assetTypeId ?? 0, companyId).catch(() => undefined);
    let type = await find();
    if (!type && (await firstValueFrom(this.networkService.isOnline$))) {
      await this.assetTypeAPIService.downloadMissingTypes();
      type = await find();
    }
    return type?.name ?? '';
  }
}
