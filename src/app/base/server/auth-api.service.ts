import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Observable, catchError, map } from 'rxjs';
import { environment } from '../../../environments/environment';
import { ErrorService } from '../basics/error.service';
import { ApiMessageErrorService } from './api-message-error.service';

export interface TokenResponse {
  access_token: string;
  refresh_token: string;
  token_type: string;
  expires_in: number;
}

const client = { client_id: environment.CLIENT_ID, client_secret: environment.CLIENT_SECRET };

/** The tenant's token endpoint. Base addresses have no slash at their end. */
@Injectable({ providedIn: 'root' })
export class AuthApiService {
  private readonly http = inject(HttpClient);
  private readonly errorService = inject(ErrorService);
  private readonly apiMessageErrorService = inject(ApiMessageErrorService);

  readonly apiBaseUrl = '/oauth2';

  /** Fails with a text for the user. */
  authenticate$(username: string, password: string, baseAddress: string): Observable<TokenResponse> {
    return this.requestTokens$(baseAddress, { username, password, ...client, grant_type: 'password' }).pipe(
      catchError((error: HttpErrorResponse) => {
        const { InvalidUsernamePasswordAuth, UsernamePasswordAuthGenericError } = this.errorService.errors;
        const { INVALID_USERNAME_PASSWORD, PASSWORD_AUTH_GENERIC_ERROR } = this.apiMessageErrorService.apiErrorCodes;
        const isInvalid = this.isInvalidUsernamePasswordError(error);
        // An answer that can't be read may hold tokens, so the log gets the status alone.
        this.errorService.throw(isInvalid ? InvalidUsernamePasswordAuth : UsernamePasswordAuthGenericError, {
          status: error.status,
        });
        throw (isInvalid ? INVALID_USERNAME_PASSWORD : PASSWORD_AUTH_GENERIC_ERROR).message;
      }),
    );
  }

  refreshTokens$(refreshToken: string, baseAddress: string): Observable<TokenResponse> {
    return this.requestTokens$(baseAddress, {
      refresh_token: refreshToken,
      grant_type: 'refresh_token',
      ...client,
      state: '',
    });
  }

  isInvalidUsernamePasswordError({ status, error }: HttpErrorResponse): boolean {
    return (
      status === 401 &&
      error?.error === 'invalid_grant' &&
      error.error_description === 'Invalid username and password combination'
    );
  }

  /** An answer without a token counts as no answer: if it were stored, it would end the session. */
  private requestTokens$(baseAddress: string, body: object): Observable<TokenResponse> {
    return this.http.post<TokenResponse | null>(`${baseAddress}${this.apiBaseUrl}/token`, body).pipe(
      map(tokens => {
        if (!tokens?.access_token) throw new HttpErrorResponse({ status: 0 });
        return tokens;
      }),
    );
  }
}
