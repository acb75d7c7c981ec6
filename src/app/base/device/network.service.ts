import { Injectable, NgZone, inject } from '@angular/core';
import { ConnectionStatus, Network } from '@capacitor/network';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, map } from 'rxjs';
import { LogService } from '../basics/log.service';
import { ToastService } from '../basics/toast.service';
import { notices$ } from './native';

/** Whether the device has a network. Each stream begins with the current state, and continues with every change. */
@Injectable({ providedIn: 'root' })
export class NetworkService {
  private readonly translate = inject(TranslateService);
  private readonly toastService = inject(ToastService);
  private readonly logService = inject(LogService);

  readonly status$ = new BehaviorSubject<ConnectionStatus>({ connected: false, connectionType: 'none' });
  readonly isOnline$ = this.status$.pipe(map(status => status.connected));
  readonly isOffline$ = this.status$.pipe(map(status => !status.connected));
  readonly networkType$ = this.status$.pipe(map(status => status.connectionType));

  constructor() {
    notices$<ConnectionStatus>(inject(NgZone), notice => Network.addListener('networkStatusChange', notice)).subscribe(
      status => this.status$.next(status),
    );
    Network.getStatus()
      .then(status => this.status$.next(status))
      .catch(error => this.logService.log('NetworkService network.getStatus failed.', error));
  }

  /** Whether there is a network. If not, the technician is told that he needs one. */
  async ensureOnline(): Promise<boolean> {
    const { connected } = this.status$.value;
    if (!connected) await this.showOfflineToast();
    return connected;
  }

  async showOfflineToast(action?: string): Promise<void> {
    await this.toastService.presentToast(
      action
        ? this.translate.instant(
            'To complete {{action}} you must be online, please establish an internet connection and try again.',
            { action },
          )
        : this.translate.instant(
            'To complete this action you must be online, please establish an internet connection and try again.',
          ),
    );
  }
}
