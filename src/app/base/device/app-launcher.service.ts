import { Injectable } from '@angular/core';
import { AppLauncher } from '@capacitor/app-launcher';
import { Observable, map } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class AppLauncherService {
  canOpenUrl$(url: string): Observable<boolean> {
    return native$('AppLauncher.canOpenUrl$', () => AppLauncher.canOpenUrl({ url })).pipe(map(({ value }) => value));
  }

  openUrl$(url: string): Observable<boolean> {
    return native$('AppLauncher.openUrl$', () => AppLauncher.openUrl({ url })).pipe(map(({ completed }) => completed));
  }
}
