import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class StatusBarPluginService {
  setOverlaysWebView$(_options: { overlay: boolean }): Observable<void> {
    return of(undefined);
  }

  setBackgroundColor$(_options: { color: string }): Observable<void> {
    return of(undefined);
  }
}
