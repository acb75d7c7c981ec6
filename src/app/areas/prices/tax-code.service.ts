import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Value } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { TaxCode } from './tax-code';

@Injectable({ providedIn: 'root' })
export class TaxCodeService extends TableService<TaxCode> {
  readonly DB_KEY = 'TaxCodes';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: false },
    { colName: 'isPartDefault', type: 'int', isIndex: false },
    { colName: 'isLabourDefault', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  private readonly configService = inject(ConfigService);
  private readonly translate = inject(TranslateService);

  createObject(record: ServerRecord): TaxCode {
    return new TaxCode(record);
  }

  /** Makes the entry that stands for the default tax code. No table holds it. */
  async createTaxCode(isPart = true): Promise<TaxCode> {
    return fromServer(TaxCode, { Id: -1, Name: await this.getNameOfDefault(isPart) });
  }

  /** An id of 0 or less stands for the default tax code. */
  async getLabourTaxCodeById(tarVEXId: number): Promise<TaxCode | undefined> {
    return tarVEXId > 0 ? this.getFirst({ tarVEXId }) : this.createTaxCode(false);
  }

  async getPartTaxCodeById(tarVEXId: number): Promise<TaxCode | undefined> {
    return tarVEXId > 0 ? this.getFirst({ tarVEXId }) : this.createTaxCode();
  }

  getDefaultLabourTaxCode(): Promise<TaxCode | undefined> {
    return this.getFirst({ isLabourDefault: true });
  }

  getDefaultPartTaxCode(): Promise<TaxCode | undefined> {
    return this.getFirst({ isPartDefault: true });
  }

  private getFirst(filters: Record<string, Value>): Promise<TaxCode | undefined> {
    return this.get({ filters: { ...filters, archived: false }, returnFirst: true });
  }

  private async getNameOfDefault(isPart: boolean): Promise<string> {
    if (!isPart) return this.translate.instant('Use labour tax code');
    if (await this.configService.isUSBuild()) return this.translate.instant('User part tax code');
    return this.translate.instant('Use default tax codes');
  }
}
