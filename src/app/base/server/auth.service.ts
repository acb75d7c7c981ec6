import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Observable, catchError, defer, firstValueFrom, of, switchMap, throwError } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { ErrorEntry } from '../basics/errors';
import { AuthApiService, TokenResponse } from './auth-api.service';
import { OAuthDBAdapterService } from './oauth-db-adapter.service';
import { OAuthTokenRecord } from './oauth-token-record';
import { UserService } from './user.service';

/** Keeps the tokens of the one who is logged in, and renews them. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly errorService = inject(ErrorService);
  private readonly authApiService = inject(AuthApiService);
  private readonly tokenStore = inject(OAuthDBAdapterService);
  private readonly userService = inject(UserService);

  readonly AUTH_TOKEN_URL = '/oauth2/token';
  readonly MAX_RETRIES = 1;

  readonly accessToken$ = this.read$('accessToken', this.errorService.errors.authServiceGetAccessTokenGenericError);
  readonly refreshToken$ = this.read$('refreshToken', this.errorService.errors.authServiceGetRefreshTokenGenericError);
  readonly tokenType$ = this.read$('tokenType', this.errorService.errors.authServiceGetTokenTypeGenericError);

  private refreshing?: Promise<string>;

  /** The number of the session. It changes when somebody logs out or begins to log in. */
  get session(): number {
    return this.userService.logouts;
  }

  /** Renews the access token and gives the new one. If a refresh is already under way, its result is shared. */
  readonly refreshAccessToken$ = defer(
    () => (this.refreshing ??= this.refresh().finally(() => (this.refreshing = undefined))),
  );

  authWithUsernameAndPassword$(username: string, password: string, baseAddress: string): Observable<void> {
    return this.authApiService
      .authenticate$(username, password, baseAddress)
      .pipe(switchMap(response => this.storeResponse$(response)));
  }

  setTokens$(tokens: OAuthTokenRecord): Observable<void> {
    return this.tokenStore.update$(tokens);
  }

  removeAccessToken$(): Observable<void> {
    return this.tokenStore.remove$('accessToken');
  }

  removeRefreshToken$(): Observable<void> {
    return this.tokenStore.remove$('refreshToken');
  }

  clearTokens$(): Observable<void> {
    return this.tokenStore.clear$();
  }

  /**
   * Gives the new token for a second try if the access token was refused, or else fails with the error of the request.
   */
  retryErrors$(error: HttpErrorResponse, attempt: number, refusedToken: string): Observable<string> {
    if (error.status !== 401 || attempt > this.MAX_RETRIES) return throwError(() => error);
    // Another request may have brought the new token before this refusal arrived.
    return this.accessToken$.pipe(
      switchMap(token => (token && token !== refusedToken ? of(token) : this.refreshAccessToken$)),
    );
  }

  isInvalidRefreshTokenError({ url, status, error }: HttpErrorResponse): boolean {
    return (
      !!url?.includes(this.AUTH_TOKEN_URL) &&
      status === 400 &&
      error?.error === 'invalid_grant' &&
      error.error_description === 'Invalid refresh token'
    );
  }

  private read$(key: 'accessToken' | 'refreshToken' | 'tokenType', entry: ErrorEntry): Observable<string> {
    return defer(() => this.tokenStore.get$(key)).pipe(
      catchError(error => {
        this.errorService.throw(entry, { error });
        return of('');
      }),
    );
  }

  private async refresh(): Promise<string> {
    const refreshToken = await firstValueFrom(this.refreshToken$);
    const user = await this.userService.get();
    if (!refreshToken || !user) {
      // A request that outlived a logout has no session that could expire, and must not end the next one.
      if (!user?.employeeId) throw new Error('Nobody is logged in');
      const { NoRefreshToken } = this.errorService.errors;
      this.errorService.throw(NoRefreshToken, { location: 'AuthService.refreshAccessToken$' });
      throw new Error(NoRefreshToken.code);
    }
    const { logouts } = this.userService;
    await firstValueFrom(this.removeAccessToken$());
    const response = await firstValueFrom(
      this.authApiService.refreshTokens$(refreshToken, `https://${this.userService.getBuildURL(user)}`),
    ).catch(async (error: HttpErrorResponse) => {
      if (this.isInvalidRefreshTokenError(error)) await firstValueFrom(this.removeRefreshToken$());
      throw error;
    });
    // The refresh token is compared as well, because tokens may be cleared or replaced without a logout.
    if (this.userService.logouts !== logouts || (await firstValueFrom(this.refreshToken$)) !== refreshToken)
      throw new Error('Logged out during the refresh');
    await firstValueFrom(this.storeResponse$(response));
    return response.access_token;
  }

  private storeResponse$(response: TokenResponse): Observable<void> {
    return this.setTokens$({
      accessToken: response.access_token,
      refreshToken: response.refresh_token,
      tokenType: response.token_type,
      expiresAt: response.expires_in,
    });
  }
}
