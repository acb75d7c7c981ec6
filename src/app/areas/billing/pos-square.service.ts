import { Injectable, NgZone, inject } from '@angular/core';
import { App, URLOpenListenerEvent } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Observable, ReplaySubject, filter, map, switchMap, take } from 'rxjs';
import { environment } from '../../../environments/environment';
import { LogService } from '../../base/basics/log.service';
import { native$, notices$ } from '../../base/device/native';
import { SQUARE_CALLBACK_URL } from './square';
import { SquareFailure, SquarePos, SquareSuccess, SquareTransaction } from './square-pos';

export type TransactionStatus = { type: 'Success'; data: SquareSuccess } | { type: 'Failed'; data: SquareFailure };

const REGISTERED = 'set applicationId';

/** Lets the Square Point of Sale app take card payments, and receives its answers. */
@Injectable({ providedIn: 'root' })
export class PosSquareService {
  private readonly logService = inject(LogService);
  private readonly zone = inject(NgZone);

  /** All answers since the start of the app. An answer may come before the page that waits for it. */
  private readonly transactionStatus$ = new ReplaySubject<TransactionStatus>();

  constructor() {
    if (!Capacitor.isNativePlatform()) return;
    notices$<SquareSuccess>(this.zone, notice => SquarePos.addListener('transactionComplete', notice)).subscribe(data =>
      this.transactionStatus$.next({ type: 'Success', data }),
    );
    notices$<SquareFailure>(this.zone, notice => SquarePos.addListener('transactionFailed', notice)).subscribe(data =>
      this.transactionStatus$.next({ type: 'Failed', data }),
    );
    notices$<URLOpenListenerEvent>(this.zone, notice => App.addListener('appUrlOpen', notice)).subscribe(({ url }) => {
      if (!url.startsWith(SQUARE_CALLBACK_URL)) return;
      SquarePos.handleIosResponse({ url }).catch(error => this.logService.err('handleIosResponse()', error));
    });
  }

  /**
   * Waits for Square's answer to the payment with this `state`. Any app could send an answer, but only Square knows the
   * state.
   */
  getStatus$(state: string): Observable<TransactionStatus> {
    return this.transactionStatus$.pipe(
      filter(({ data }) => data.state === state),
      take(1),
    );
  }

  initApp$(): Observable<{ message: string }> {
    const applicationId = environment.SQUARE_APPLICATION_ID;
    return native$('SquarePos.initApp$', () => SquarePos.initApp({ applicationId }));
  }

  startTransaction$(transaction: SquareTransaction): Observable<void> {
    return this.initApp$().pipe(
      map(({ message }) => {
        if (message !== REGISTERED) throw new Error('NotNativePlatform - SquarePos.startTransaction$');
      }),
      switchMap(() => SquarePos.startTransaction(transaction)),
    );
  }
}
