import { Injectable, inject } from '@angular/core';
import { Observable, defer, map } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { OAuthTokenDbService } from './oauth-token-db.service';
import { OAuthTokenRecord } from './oauth-token-record';

/** Reads and changes single values of the stored tokens. */
@Injectable({ providedIn: 'root' })
export class OAuthDBAdapterService {
  private readonly oauthTokenDbService = inject(OAuthTokenDbService);
  private readonly errorService = inject(ErrorService);

  get$<K extends keyof OAuthTokenRecord>(key: K): Observable<NonNullable<OAuthTokenRecord[K]>> {
    return defer(() => this.oauthTokenDbService.get()).pipe(
      map(record => {
        const value = record[key];
        if (value === undefined) throw this.errorService.errors.OAuthAdapterGetValueForKeyNotFound.code;
        return value;
      }),
    );
  }

  update$(values: OAuthTokenRecord): Observable<void> {
    return defer(() => this.oauthTokenDbService.update(values));
  }

  remove$(key: keyof OAuthTokenRecord): Observable<void> {
    return this.update$({ [key]: undefined });
  }

  clear$(): Observable<void> {
    return defer(() => this.oauthTokenDbService.delete());
  }
}
