import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';
import { StandardResponse, standardResponse } from './standard-response';
import { LoginDetails, User } from './user';

/** What the login, change-domain and reset-password pages and a logout hand over to each other. */
export interface LoginNavParams {
  returnTo?: 'LoginPage' | 'ResetPassword';
  loginDetails?: LoginDetails;
  isForcedLogout?: boolean;
  errorMessage?: string;
}

export interface LoginResult extends StandardResponse {
  needsDefaultModule?: boolean;
}

@Injectable({ providedIn: 'root' })
export class LoginService {
  navParams: LoginNavParams = {};

  performLogin$(_user: User): Observable<LoginResult> {
    return of(standardResponse());
  }

  /** `silent` is the message of a forced logout. */
  async performLogout(_silent?: string): Promise<StandardResponse> {
    return standardResponse();
  }

  async loadConfigData(): Promise<StandardResponse> {
    return standardResponse();
  }

  async loadingLogo(_update = true): Promise<void> {}

  async unLoadingLogo(): Promise<void> {}

  async autocloseOverlays(): Promise<void> {}
}
