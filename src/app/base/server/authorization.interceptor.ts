import { HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Observable, forkJoin, retry, switchMap, throwError } from 'rxjs';
import { injectLazily } from '../basics/inject-lazily';
import { LOGGED_OUT } from './api-failure.service';
import { AuthService } from './auth.service';

/** Adds the access token to every request, and repeats a refused one with a new token. */
@Injectable()
export class AuthorizationInterceptor implements HttpInterceptor {
  private readonly authService = injectLazily(() => AuthService);

  readonly APP_ASSETS_URL = './assets/';

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    // The languages are loaded while the services that translate are still being made.
    if (request.url.startsWith(this.APP_ASSETS_URL)) return next.handle(request);
    const authService = this.authService();
    // A refused refresh must not wait for a refresh, that is for itself.
    if (request.url.endsWith(authService.AUTH_TOKEN_URL)) return next.handle(request);

    let sentToken = '';
    const { session } = authService;
    return forkJoin([authService.accessToken$, authService.tokenType$]).pipe(
      switchMap(([accessToken, tokenType]) => {
        sentToken = accessToken;
        return next.handle(
          accessToken ? request.clone({ setHeaders: { Authorization: `${tokenType} ${accessToken}` } }) : request,
        );
      }),
      retry({
        delay: (error, attempt) =>
          // The new token may be somebody else's.
          authService.session === session
            ? authService.retryErrors$(error, attempt, sentToken)
            : throwError(() => (error.status === 401 ? LOGGED_OUT : error)),
      }),
    );
  }
}
