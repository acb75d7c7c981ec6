import { Injectable } from '@angular/core';
import { Browser } from '@capacitor/browser';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class BrowserPluginService {
  open$(url: string): Observable<void> {
    return native$('Browser.open$', () => Browser.open({ url }));
  }
}
