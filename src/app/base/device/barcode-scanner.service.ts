import { Injectable, NgZone, inject } from '@angular/core';
import { BarcodeScanner, BarcodesScannedEvent, ScanErrorEvent } from '@capacitor-mlkit/barcode-scanning';
import { Platform } from '@ionic/angular/platform';
import {
  Observable,
  Subject,
  defaultIfEmpty,
  defer,
  finalize,
  ignoreElements,
  map,
  merge,
  of,
  switchMap,
  take,
  takeUntil,
} from 'rxjs';
import { BACK_BUTTON_LOCK } from '../basics/back-button';
import { LogService } from '../basics/log.service';
import { CameraPluginService } from './camera-plugin.service';
import { native$, notices$ } from './native';

interface ScanPermission {
  granted: boolean;
  denied: boolean;
}

/** While the body has this class, the app is see-through and the camera's picture stands behind it. */
const SCANNING = 'qrscanner';

@Injectable({ providedIn: 'root' })
export class BarcodeScannerService {
  private readonly platform = inject(Platform);
  private readonly zone = inject(NgZone);
  private readonly cameraPluginService = inject(CameraPluginService);
  private readonly logService = inject(LogService);
  private readonly stopped$ = new Subject<void>();

  /** The permission to use the camera. Asks the user if he hasn't decided yet. */
  checkPermission$(): Observable<ScanPermission> {
    return native$('BarcodeScanner.checkPermission$', async () => {
      const { camera } = await BarcodeScanner.checkPermissions();
      return permission(camera === 'prompt' ? (await BarcodeScanner.requestPermissions()).camera : camera);
    });
  }

  checkAndRequestPermissions$(): Observable<ScanPermission> {
    return this.checkPermission$().pipe(
      switchMap(status =>
        status.granted
          ? of(status)
          : this.cameraPluginService.requestPermissions$(['camera']).pipe(map(({ camera }) => permission(camera))),
      ),
    );
  }

  hideBackground$(): Observable<void> {
    return this.ifGranted$('checkPermission$ denied', () => document.body.classList.add(SCANNING));
  }

  showBackground$(): Observable<void> {
    return this.ifGranted$('showBackground$', () => document.body.classList.remove(SCANNING));
  }

  /**
   * Scans one code. The scan ends when a code is found, when it fails, with `stopScan$`, or when the caller
   * unsubscribes. The code is empty if the technician cancels the scan.
   */
  scanCode$(): Observable<string> {
    return this.hideBackground$().pipe(
      switchMap(() => this.scan$()),
      map(code => {
        if (!code) throw new Error('startScan - BarcodeScanner.startScan$ No bar code found');
        return code;
      }),
      takeUntil(this.stopped$),
      take(1),
      defaultIfEmpty(''),
    );
  }

  stopScan$(): Observable<void> {
    return defer(() => {
      this.stopped$.next();
      return this.showBackground$();
    });
  }

  private scan$(): Observable<string> {
    const found$ = notices$<BarcodesScannedEvent>(this.zone, notice =>
      BarcodeScanner.addListener('barcodesScanned', notice),
    ).pipe(map(({ barcodes: [barcode] }) => barcode?.rawValue ?? barcode?.displayValue ?? ''));
    const failed$ = notices$<ScanErrorEvent>(this.zone, notice => BarcodeScanner.addListener('scanError', notice)).pipe(
      map(({ message }) => {
        throw new Error(message);
      }),
    );
    const started$ = defer(() => BarcodeScanner.startScan()).pipe(ignoreElements());
    // The device's back button also cancels the scan. Otherwise it would leave the page, which is hidden during a scan.
    const cancelled$ = new Observable<never>(() =>
      this.platform.backButton.subscribeWithPriority(BACK_BUTTON_LOCK, () => this.stopped$.next()),
    );
    return merge(found$, failed$, cancelled$, started$).pipe(finalize(() => this.endScan()));
  }

  private endScan(): void {
    document.body.classList.remove(SCANNING);
    BarcodeScanner.stopScan().catch(error => this.logService.log('endScan() barcodeScanner.stopScan failed.', error));
  }

  private ifGranted$(failure: string, change: () => void): Observable<void> {
    return this.checkAndRequestPermissions$().pipe(
      map(({ granted }) => {
        if (!granted) throw new Error(`NotNativePlatform - BarcodeScanner.${failure}`);
        change();
      }),
    );
  }
}

const permission = (state: string): ScanPermission => ({ granted: state === 'granted', denied: state === 'denied' });
