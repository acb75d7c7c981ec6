import { HttpErrorResponse, HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Observable, map, of, switchMap, tap } from 'rxjs';
import { UNSETTLED } from './api-failure.service';
import { IdempotencyKeysDbService, createIdempotencyKey } from './idempotency-keys-db.service';

const HEADER = 'X-Additional-Info';

/**
 * Gives every queued message a key by which the server knows it again, so that one whose answer got lost is not booked
 * twice. A refusal ends it; a server that fails may have booked it before. The key of an accepted message goes with the
 * message: the app may stop before the queue has let go of it.
 */
@Injectable()
export class IdempotencyKeyInterceptor implements HttpInterceptor {
  private readonly idempotencyKeysDbService = inject(IdempotencyKeysDbService);

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const info = JSON.parse(request.headers.get(HEADER) ?? '{}');
    const { messageId } = info;
    if (!messageId || !['POST', 'PATCH'].includes(request.method)) return next.handle(request);

    return this.idempotencyKeysDbService.checkIdempotencyKeyExists$(messageId).pipe(
      switchMap(earlierKey => (earlierKey ? of(earlierKey) : this.addIdempotencyKey$(messageId))),
      switchMap(idempotencyKey =>
        next.handle(request.clone({ setHeaders: { [HEADER]: JSON.stringify({ ...info, idempotencyKey }) } })),
      ),
      tap({
        error: ({ status }: HttpErrorResponse) => {
          const isRefused = status >= 400 && status < 500 && !UNSETTLED.includes(status);
          if (isRefused) this.idempotencyKeysDbService.deleteIdempotencyKey$(messageId);
        },
      }),
    );
  }

  private addIdempotencyKey$(messageId: string): Observable<string> {
    const key = createIdempotencyKey();
    return this.idempotencyKeysDbService.addIdempotencyKey$(key, messageId).pipe(map(() => key));
  }
}
