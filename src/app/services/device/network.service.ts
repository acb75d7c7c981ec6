import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class NetworkService {
  readonly isOnline$: Observable<boolean> = of(false);

  async showOfflineToast(_action?: string): Promise<void> {}
}
