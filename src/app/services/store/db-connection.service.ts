import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class DBConnectionService {
  migrateOlderStore$(): Observable<void> {
    return of(undefined);
  }

  connectdb$(): Observable<unknown> {
    return of(undefined);
  }
}
