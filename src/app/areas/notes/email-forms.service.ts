import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { EmailForm } from './email-form';

@Injectable({ providedIn: 'root' })
export class EmailFormsService extends TableService<EmailForm> {
  private readonly configService = inject(ConfigService);

  readonly DB_KEY = 'EmailForms';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: true },
    { colName: 'show', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): EmailForm {
    return new EmailForm(record);
  }

  /** The templates that are offered for quotes of a type: "Service", or any other. */
  async getFormsByType(companyId: number, type = 'Service'): Promise<EmailForm[]> {
    const show = [type === 'Service' ? 2 : 1, 3];
    const isShared = await this.configService.isSharedDefaults();
    return this.get({ findIn: { show }, ...(!isShared && { filters: { companyId } }) });
  }
}
