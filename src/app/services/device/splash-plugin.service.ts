import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class SplashPluginService {
  hide$(): Observable<void> {
    return of(undefined);
  }
}
