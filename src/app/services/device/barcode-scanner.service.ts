import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class BarcodeScannerService {
  stopScan$(): Observable<void> {
    return of(undefined);
  }
}
