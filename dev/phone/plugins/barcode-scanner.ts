import type { Phone } from '../phone.ts';
import { permissions } from './permissions.ts';

/** A scanner that finds the barcode of the phone's settings, at once or as soon as one is set. */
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
