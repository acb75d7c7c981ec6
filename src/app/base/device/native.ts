import { NgZone } from '@angular/core';
import { Capacitor, PluginListenerHandle } from '@capacitor/core';
import { Observable, defer } from 'rxjs';

/** What every wrapper does: one call of a plugin as a one-value stream. In a plain browser it fails instead. */
export const native$ = <T>(operation: string, call: () => Promise<T>): Observable<T> =>
  defer(() => {
    if (Capacitor.isNativePlatform()) return call();
    throw new Error(`NotNativePlatform - ${operation}`);
  });

/** A plugin's notices. The native side calls outside Angular, which would leave the open page as it is. */
export const notices$ = <T>(
  zone: NgZone,
  listen: (callback: (notice: T) => void) => Promise<PluginListenerHandle>,
): Observable<T> =>
  new Observable(subscriber => {
    const listener = listen(notice => zone.run(() => subscriber.next(notice)));
    return () => listener.then(({ remove }) => remove());
  });
