import type { Phone } from '../phone.ts';
import { permissions } from './permissions.ts';

/** Sees the phone's barcode, at once or as soon as there is one. */
export function barcodeScanner(phone: Phone) {
  const open = () => {
    if (!phone.allows('camera')) throw new Error('User denied access to camera.');
  };
  return {
    ...permissions(phone, { camera: 'camera' }),
    isSupported: () => ({ supported: true }),
    startScan() {
      open();
      phone.isScanning = true;
      setTimeout(() => phone.showBarcode(), 100);
    },
    stopScan() {
      phone.isScanning = false;
    },
    scan() {
      open();
      if (!phone.settings.barcode) throw new Error('scan canceled.');
      return phone.barcodes;
    },
  };
}
