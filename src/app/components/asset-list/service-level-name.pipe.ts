import { Pipe, PipeTransform, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ServiceLevelsService } from '../../areas/assets/service-levels.service';

/** The name of the service level for which an asset is due. For the async pipe. */
@Pipe({ name: 'serviceLevelName' })
export class ServiceLevelNamePipe implements PipeTransform {
  private readonly serviceLevelsService = inject(ServiceLevelsService);
  private readonly translate = inject(TranslateService);

  async transform(tarVEXId?: number | null): Promise<string> {
    const level = tarVEXId ? await this.serviceLevelsService.getBytarVEXId(tarVEXId).catch(() => undefined) : undefined;
    return level?.name ?? this.translate.instant('No service level due');
  }
}
