import { Injectable } from '@angular/core';
import { Badge, IsSupportedResult, PermissionStatus } from '@capawesome/capacitor-badge';
import { Observable, switchMap } from 'rxjs';
import { native$ } from './native';

/** The number on the app's icon. It can be set only if the phone supports it and the user allows it. */
@Injectable({ providedIn: 'root' })
export class BadgeService {
  isSupported$(): Observable<IsSupportedResult> {
    return native$('Badge.isSupported$', () => Badge.isSupported());
  }

  checkPermissions$(): Observable<PermissionStatus> {
    return this.isSupported$().pipe(
      switchMap(({ isSupported }) => {
        if (!isSupported) throw new Error('NotNativePlatform - Badge not supported$');
        return Badge.checkPermissions();
      }),
    );
  }

  requestPermissions$(): Observable<PermissionStatus> {
    return this.checkPermissions$().pipe(
      switchMap(status => {
        refuseDenied(status);
        return Badge.requestPermissions();
      }),
    );
  }

  set$(count: number): Observable<void> {
    return this.requestPermissions$().pipe(
      switchMap(status => {
        refuseDenied(status);
        return Badge.set({ count });
      }),
    );
  }
}

function refuseDenied({ display }: PermissionStatus): void {
  if (display === 'denied') throw new Error('NotNativePlatform - Badge Permission denied');
}
