import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { NetworkService } from './network.service';

const network = vi.hoisted(() => ({
  answer: (_status: object) => {},
  change: (_status: object) => {},
}));
vi.mock('@capacitor/network', () => ({
  Network: {
    getStatus: () => new Promise(resolve => (network.answer = resolve)),
    addListener: async (_name: string, listener: (status: object) => void) => {
      network.change = listener;
      return { remove: async () => {} };
    },
  },
}));

describe('NetworkService', () => {
  it('counts as offline until the device has answered, then follows it', async () => {
    const service = TestBed.inject(NetworkService);
    const isOnline = () => firstValueFrom(service.isOnline$);
    expect(await isOnline()).toBe(false);
    network.answer({ connected: true, connectionType: 'wifi' });
    await vi.waitFor(async () => expect(await isOnline()).toBe(true));
    network.change({ connected: false, connectionType: 'none' });
    expect(await isOnline()).toBe(false);
  });
});
