import { HttpErrorResponse, HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Observable, catchError, timeout } from 'rxjs';

/** In milliseconds. */
const LONGEST_SILENCE = 60_000;
/** The server may be busy with what it was sent. */
const LONGEST_SILENCE_OF_UPLOAD = 3 * LONGEST_SILENCE;

/** Ends a request on which nothing moves any more as if the connection were lost: a phone may wait for ever. */
@Injectable()
export class TimeLimitInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const { method, url } = request;
    const isUpload = method !== 'GET' && !url.endsWith('/token');
    return next.handle(request.clone({ reportProgress: true })).pipe(
      timeout({ each: isUpload ? LONGEST_SILENCE_OF_UPLOAD : LONGEST_SILENCE }),
      catchError(error => {
        throw isTimeout(error) ? new HttpErrorResponse({ url, status: 0, error }) : error;
      }),
    );
  }
}

export const isTimeout = (error: unknown) => (error as Error | null)?.name === 'TimeoutError';
