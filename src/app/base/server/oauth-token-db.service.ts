import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { translatable } from '../basics/translatable';
import { DeviceKeyService } from '../device/device-key.service';
import { KeptObjectService } from '../store/kept-object.service';
import { ServerRecord } from '../store/server-record';
import { EMPTY_TOKEN_RECORD, OAuthTokenRecord } from './oauth-token-record';
import { storeFailure } from './standard-response';

/** The record as it is stored: encrypted as a whole, or with plain fields by an older version of the app. */
type StoredRecord = OAuthTokenRecord & { encrypted?: string };

/** Stores the tokens so that only this device can read them. Every request asks for them. */
@Injectable({ providedIn: 'root' })
export class OAuthTokenDbService extends KeptObjectService<StoredRecord> {
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly translate = inject(TranslateService);

  readonly DB_KEY = 'OAuthToken';

  createObject(record: ServerRecord): StoredRecord {
    return record;
  }

  create(): OAuthTokenRecord {
    return EMPTY_TOKEN_RECORD;
  }

  override get(): Promise<OAuthTokenRecord> {
    return this.orFail(translatable('Error retrieving oAuth info from DB'), this.getOrStoreEmpty());
  }

  override store(record: OAuthTokenRecord): Promise<void> {
    return this.orFail(translatable('Error storing oAuth info from DB'), super.store(record));
  }

  override update(fields: ServerRecord): Promise<void> {
    const known = Object.entries(fields).filter(([key]) => key in EMPTY_TOKEN_RECORD);
    return this.orFail(translatable('Error storing oAuth info from DB'), super.update(Object.fromEntries(known)));
  }

  override delete(): Promise<void> {
    return this.orFail(translatable('Error deleting oAuth info from DB'), super.delete());
  }

  private async getOrStoreEmpty(): Promise<OAuthTokenRecord> {
    const stored = await this.getKept();
    if (stored) return stored;
    // Stores an empty record, unless another call has stored one meanwhile.
    await this.change(() => ({}));
    return (await this.getKept()) ?? this.create();
  }

  protected override async read(): Promise<OAuthTokenRecord | null> {
    const stored = await super.read();
    if (!stored?.encrypted) return stored;
    const text = await this.deviceKeyService.decrypt(stored.encrypted);
    // Without the device's key the tokens can't be read, and nobody is logged in any more.
    return text ? JSON.parse(text) : this.create();
  }

  protected override async write(record: OAuthTokenRecord): Promise<void> {
    await super.write({ encrypted: await this.deviceKeyService.encrypt(JSON.stringify(record)) });
  }

  private async orFail<R>(message: string, operation: Promise<R>): Promise<R> {
    try {
      return await operation;
    } catch (error) {
      console.error(error);
      throw storeFailure(this.translate.instant(message), error);
    }
  }
}
