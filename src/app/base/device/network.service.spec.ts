import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { NetworkService } from './network.service';

describe('NetworkService', () => {
  it('counts as offline until the device has answered, then follows it', async () => {
    let answer = (_status: object) => {};
    let change = (_status: object) => {};
    onPhone({
      Network: {
        getStatus: () => new Promise(resolve => (answer = resolve)),
        addListener: async (_name: string, listener: (status: object) => void) => {
          change = listener;
          return { remove: async () => {} };
        },
      },
    });
    const service = TestBed.inject(NetworkService);
    const isOnline = () => firstValueFrom(service.isOnline$);
    expect(await isOnline()).toBe(false);
    answer({ connected: true, connectionType: 'wifi' });
    await vi.waitFor(async () => expect(await isOnline()).toBe(true));
    change({ connected: false, connectionType: 'none' });
    expect(await isOnline()).toBe(false);
  });
});
