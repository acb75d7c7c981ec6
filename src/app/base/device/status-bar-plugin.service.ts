import { Injectable } from '@angular/core';
import { StatusBar } from '@capacitor/status-bar';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class StatusBarPluginService {
  setOverlaysWebView$(options: { overlay: boolean }): Observable<void> {
    return native$('StatusBar.setOverlaysWebView$', () => StatusBar.setOverlaysWebView(options));
  }

  setBackgroundColor$(options: { color: string }): Observable<void> {
    return native$('StatusBar.setBackgroundColor$', () => StatusBar.setBackgroundColor(options));
  }
}
