import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

/** Product analytics, off without a key. */
@Injectable({ providedIn: 'root' })
export class PendoService {
  intializePendo$(): Observable<void> {
    return of(undefined);
  }

  teardownPendo(): void {}
}
