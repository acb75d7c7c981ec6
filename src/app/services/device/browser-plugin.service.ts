import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class BrowserPluginService {
  open$(_url: string): Observable<void> {
    return of(undefined);
  }
}
