import { NgZone } from '@angular/core';
import { Capacitor, PluginListenerHandle } from '@capacitor/core';
import { Observable, defer } from 'rxjs';

/** Calls a plugin and gives its answer as a stream of one value. In a plain browser the stream fails instead. */
export const native$ = <T>(operation: string, call: () => Promise<T>): Observable<T> =>
  defer(() => {
    if (Capacitor.isNativePlatform()) return call();
    throw new Error(`NotNativePlatform - ${operation}`);
  });

/**
 * The notices that a plugin sends. They arrive outside Angular's zone and are brought into it: otherwise the open page
 * wouldn't show what they change.
 */
export const notices$ = <T>(
  zone: NgZone,
  listen: (callback: (notice: T) => void) => Promise<PluginListenerHandle>,
): Observable<T> =>
  new Observable(subscriber => {
    const listener = listen(notice => zone.run(() => subscriber.next(notice)));
    return () => listener.then(({ remove }) => remove());
  });
