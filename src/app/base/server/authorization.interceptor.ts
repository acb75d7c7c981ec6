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
    // The app's own files need no token. Among them are the locale files, which load while `TranslateService` is being
    // created. `AuthService` needs that service, so it can't be asked yet.
    if (request.url.startsWith(this.APP_ASSETS_URL)) return next.handle(request);
    const authService = this.authService();
    // A refused request to the token endpoint is not repeated with a new token, because only such a request can bring
    // one.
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
          // After a logout the request isn't repeated, because the new token may be somebody else's.
          authService.session === session
            ? authService.retryErrors$(error, attempt, sentToken)
            : throwError(() => (error.status === 401 ? LOGGED_OUT : error)),
      }),
    );
  }
}
