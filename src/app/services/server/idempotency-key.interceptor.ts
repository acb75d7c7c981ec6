import {
  HttpErrorResponse,
  HttpEvent,
  HttpHandler,
  HttpInterceptor,
  HttpRequest,
  HttpResponse,
} from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { Observable, map, of, switchMap, tap } from 'rxjs';
import { IdempotencyKeysDbService } from './idempotency-keys-db.service';

const HEADER = 'X-Additional-Info';

/** Failures that leave open whether the message was booked: no answer, a refused token, a gateway's word. */
const UNSETTLED = [0, 401, 408, 502, 503, 504];

/**
 * Gives every queued message a key by which the server knows it again. The key stays until the server has settled the
 * message, so that one whose answer got lost is not booked twice.
 */
@Injectable()
export class IdempotencyKeyInterceptor implements HttpInterceptor {
  private readonly idempotencyKeysDbService = inject(IdempotencyKeysDbService);

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const info = JSON.parse(request.headers.get(HEADER) ?? '{}');
    const { messageId } = info;
    if (!messageId || !['POST', 'PATCH'].includes(request.method)) return next.handle(request);

    const forgetKey = () => this.idempotencyKeysDbService.deleteIdempotencyKey$(messageId);
    return this.getIdempotencyKey$(messageId).pipe(
      map(idempotencyKey => request.clone({ setHeaders: { [HEADER]: JSON.stringify({ ...info, idempotencyKey }) } })),
      switchMap(withKey => next.handle(withKey)),
      tap({
        next: event => event instanceof HttpResponse && forgetKey(),
        // With a status of success the message was booked, only its answer can't be read.
        error: ({ status }: HttpErrorResponse) => status >= 400 && !UNSETTLED.includes(status) && forgetKey(),
      }),
    );
  }

  getIdempotencyKey$(messageId: string): Observable<string> {
    return this.idempotencyKeysDbService.checkIdempotencyKeyExists$(messageId).pipe(
      switchMap(stored => {
        if (stored) return of(stored);
        const key = this.createIdempotencyKey();
        return this.idempotencyKeysDbService.addIdempotencyKey$(key, messageId).pipe(map(() => key));
      }),
    );
  }

  createIdempotencyKey(): string {
    return crypto.randomUUID() + (1000 + Math.floor(Math.random() * 9000));
  }
}
