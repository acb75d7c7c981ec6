import { TestBed } from '@angular/core/testing';
import { ToastOptions, ToastService } from './toast.service';

const shown = (): string[] => [...document.querySelectorAll('ion-toast')].map(toast => String(toast.message));

describe('ToastService', () => {
  it('replaces the last toast only by one that stays', async () => {
    const service = TestBed.inject(ToastService);
    await service.presentToast('Saved');
    await service.presentToast('Sent');
    expect(shown()).toEqual(['Saved', 'Sent']);
    await service.presentToast('Failed', new ToastOptions(true));
    await vi.waitFor(() => expect(shown()).toEqual(['Saved', 'Failed']));
    expect(document.querySelector('ion-toast:last-of-type')).toMatchObject({
      duration: 0,
      buttons: [{ text: 'Close', role: 'cancel' }],
    });
  });
});
