import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { pressBackButton } from '../../../testing/press-back-button';
import { BarcodeScannerService } from './barcode-scanner.service';

const listeners = new Map<string, (notice: object) => void>();
const scanner = {
  checkPermissions: vi.fn(),
  startScan: vi.fn(),
  stopScan: vi.fn(),
  async addListener(name: string, listener: (notice: object) => void) {
    listeners.set(name, listener);
    return { remove: async () => listeners.delete(name) };
  },
};

const isScanning = () => document.body.classList.contains('qrscanner');
const NOTHING_FOUND = 'startScan - BarcodeScanner.startScan$ No bar code found';

describe('BarcodeScannerService', () => {
  let service: BarcodeScannerService;

  beforeEach(() => {
    onPhone({ BarcodeScanner: scanner });
    scanner.checkPermissions.mockResolvedValue({ camera: 'granted' });
    scanner.startScan.mockReset().mockResolvedValue(undefined);
    scanner.stopScan.mockReset().mockResolvedValue(undefined);
    service = TestBed.inject(BarcodeScannerService);
  });

  it.each<[string, () => unknown, string | Error]>([
    ['a code', () => listeners.get('barcodesScanned')!({ barcodes: [{ rawValue: 'A-17' }] }), 'A-17'],
    ['no code', () => listeners.get('barcodesScanned')!({ barcodes: [] }), new Error(NOTHING_FOUND)],
    ['a camera failure', () => listeners.get('scanError')!({ message: 'no camera' }), new Error('no camera')],
    ['the cancel button', () => firstValueFrom(service.stopScan$()), ''],
    ['the back button', pressBackButton, ''],
  ])('ends with %s, the app visible and the camera off', async (_, end, result) => {
    const scan = firstValueFrom(service.scanCode$()).catch(error => error);
    await vi.waitFor(() => expect(scanner.startScan).toHaveBeenCalled());
    expect(isScanning()).toBe(true);
    await end();
    expect(await scan).toEqual(result);
    expect(isScanning()).toBe(false);
    expect(scanner.stopScan).toHaveBeenCalledOnce();
    await vi.waitFor(() => expect(listeners.size).toBe(0));
  });

  it('shows the app again when the camera does not start or the page is left', async () => {
    scanner.startScan.mockRejectedValueOnce(new Error('busy'));
    await expect(firstValueFrom(service.scanCode$())).rejects.toThrow('busy');
    expect(isScanning()).toBe(false);

    const page = service.scanCode$().subscribe();
    await vi.waitFor(() => expect(isScanning()).toBe(true));
    page.unsubscribe();
    expect(isScanning()).toBe(false);
  });
});
