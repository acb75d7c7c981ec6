import { Capacitor } from '@capacitor/core';
import { Observable, defer } from 'rxjs';

/** What every wrapper does: one call of a plugin as a one-value stream. In a plain browser it fails instead. */
export const native$ = <T>(operation: string, call: () => Promise<T>): Observable<T> =>
  defer(() => {
    if (Capacitor.isNativePlatform()) return call();
    throw new Error(`NotNativePlatform - ${operation}`);
  });
