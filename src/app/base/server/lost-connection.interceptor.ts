import {
  HttpContextToken,
  HttpErrorResponse,
  HttpEvent,
  HttpHandler,
  HttpInterceptor,
  HttpRequest,
} from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Observable, catchError, takeUntil, timeout } from 'rxjs';
import { injectLazily } from '../basics/inject-lazily';
import { LoadingService } from '../basics/loading.service';

/** How long a request may make no progress, in milliseconds. */
const LONGEST_SILENCE = 60_000;
/** Longer for an upload, because the server may be busy with what it was sent. */
const LONGEST_SILENCE_OF_UPLOAD = 3 * LONGEST_SILENCE;

/**
 * Ends a request as soon as this stream fails. Without a stream, the request ends when the technician gives up waiting
 * behind the busy indicator.
 */
export const GIVEN_UP = new HttpContextToken<Observable<never> | undefined>(() => undefined);

/**
 * Lets a request fail like a lost connection if the line is dead, if a foreign network answers with its login page, or
 * if the waiting technician gives up.
 */
@Injectable()
export class LostConnectionInterceptor implements HttpInterceptor {
  private readonly loadingService = injectLazily(() => LoadingService);

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const { context, method, url } = request;
    const isUpload = method !== 'GET' && !url.endsWith('/token');
    return next.handle(request.clone({ reportProgress: true })).pipe(
      timeout({ each: isUpload ? LONGEST_SILENCE_OF_UPLOAD : LONGEST_SILENCE }),
      takeUntil(context.get(GIVEN_UP) ?? this.loadingService().givenUp$),
      catchError(error => {
        throw isTimeout(error) || isUnreadable(error) ? new HttpErrorResponse({ url, status: 0, error }) : error;
      }),
    );
  }
}

export const isTimeout = (error: unknown) => (error as Error | null)?.name === 'TimeoutError';

const isUnreadable = ({ status }: HttpErrorResponse) => status >= 200 && status < 300;
