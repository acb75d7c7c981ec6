import { Injectable } from '@angular/core';
import { Clipboard } from '@capacitor/clipboard';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class ClipboardService {
  write$(text: string): Observable<void> {
    return native$('Clipboard.write$', () => Clipboard.write({ string: text }));
  }
}
