/*
 * Gives the login and the clearing of tokens as observables, which emit one undefined and then
 * complete.
 */
import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class AuthService {
  authWithUsernameAndPassword$(_username: string, _password: string, _baseAddress: string): Observable<void> {
    return of(undefined);
  }

  clearTokens$(): Observable<void> {
    return of(undefined);
  }
}
