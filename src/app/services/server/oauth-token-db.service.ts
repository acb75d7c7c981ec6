/*
 * Keeps the login's tokens as one encrypted JSON text. Public reads and updates wait for their
 * turn and then use the private `read` and `write`, which translate between the record and its
 * encrypted form. The public operations also pass through `orFail`, so callers meet failures in
 * one common shape.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DeviceKeyService } from '../device/device-key.service';
import { translatable } from '../shell/translatable';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';
import { EMPTY_TOKEN_RECORD, OAuthTokenRecord } from './oauth-token-record';
import { standardResponse } from './standard-response';

/** How the record lies in the table. Older versions of the app stored it as it is. */
type StoredRecord = { encrypted: string } | OAuthTokenRecord;

/**
 * The table of the one token record, which only this device can read. Reads take their turn as well, for the first one
 * writes.
 */
@Injectable({ providedIn: 'root' })
export class OAuthTokenDbService extends SingleObjectTableService<StoredRecord> {
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly translate = inject(TranslateService);

  readonly DB_KEY = 'OAuthToken';

  createObject(record: ServerRecord): StoredRecord {
    return record;
  }

  override get(): Promise<OAuthTokenRecord> {
    return this.orFail(
      translatable('Error retrieving oAuth info from DB'),
      this.inTurn(() => this.read()),
    );
  }

  override store(record: OAuthTokenRecord): Promise<void> {
    return this.orFail(translatable('Error storing oAuth info from DB'), super.store(record));
  }

  override update(fields: ServerRecord): Promise<void> {
    // Keys that `EMPTY_TOKEN_RECORD` lacks are dropped silently, such as further fields of a
    // server's answer. A new token field must be added there first, or it is never updated.
    const known = Object.entries(fields).filter(([key]) => key in EMPTY_TOKEN_RECORD);
    // Reading and writing share one turn, so no other update can slip in between and be
    // overwritten. It calls `read` and not `get`, because `get` would queue for another turn while
    // this one is still running.
    return this.orFail(
      translatable('Error storing oAuth info from DB'),
      this.inTurn(async () => this.write({ ...(await this.read()), ...Object.fromEntries(known) })),
    );
  }

  override delete(): Promise<void> {
    return this.orFail(translatable('Error deleting oAuth info from DB'), super.delete());
  }

  private async read(): Promise<OAuthTokenRecord> {
    const stored = await super.get();
    // The first read leaves an encrypted empty record behind, so callers get a record and never
    // nothing.
    if (!stored) {
      await this.write(EMPTY_TOKEN_RECORD);
      return EMPTY_TOKEN_RECORD;
    }
    // A record in the older form is returned as it lies; the next `update` writes it back
    // encrypted.
    if (!('encrypted' in stored)) return stored;
    const text = await this.deviceKeyService.decrypt(stored.encrypted);
    // Without the key nobody is logged in any more.
    return text ? JSON.parse(text) : EMPTY_TOKEN_RECORD;
  }

  /**
   * The record is encrypted as a whole, so a single field can't be changed in place; `update` has
   * to read, merge and write.
   */
  protected override async write(record: OAuthTokenRecord): Promise<void> {
    await super.write({ encrypted: await this.deviceKeyService.encrypt(JSON.stringify(record)) });
  }

  /**
   * The operation is already under way when it arrives here; this only awaits it and reshapes its
   * failure.
   */
  private async orFail<R>(message: string, operation: Promise<R>): Promise<R> {
    try {
      return await operation;
    } catch (error) {
      console.error(error);
      const errorCode = (error as { code?: string } | undefined)?.code ?? '';
      // A plain object, not an `Error`: it has no stack and fails `instanceof Error`. The original
      // error is therefore logged first, and only its `code` travels on.
      throw { ...standardResponse(), message: this.translate.instant(message), errorCode };
    }
  }
}
