import { HttpErrorResponse, HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Observable, map, of, switchMap, tap } from 'rxjs';
import { UNSETTLED } from './api-failure.service';
import { IdempotencyKeysDbService, createIdempotencyKey } from './idempotency-keys-db.service';

const HEADER = 'X-Additional-Info';

/**
 * Adds a key to every queued message, so that one whose answer got lost isn't booked twice. A refusal deletes the key,
 * a failure of the server doesn't: the message may have been booked before. The key of an accepted message goes with
 * the message.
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
