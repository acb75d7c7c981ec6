import { TestBed } from '@angular/core/testing';
import { ToastOptions, ToastService } from './toast.service';

const shown = (): string[] => [...document.querySelectorAll('ion-toast')].map(toast => String(toast.message));

describe('ToastService', () => {
  it('a failure stays until another one comes or the next try begins, and other toasts leave it alone', async () => {
    const service = TestBed.inject(ToastService);
    await service.presentToast('Saved');
    await service.presentToast('Sent');
    expect(shown()).toEqual(['Saved', 'Sent']);
    await service.presentToast('Failed', ToastOptions.untilClosed());
    await vi.waitFor(() => expect(shown()).toEqual(['Saved', 'Failed']));
    expect(document.querySelector('ion-toast:last-of-type')).toMatchObject({
      duration: 0,
      buttons: [{ text: 'Close', role: 'cancel' }],
    });

    await service.presentToast('Copied');
    const page = document.createElement('div');
    page.innerHTML = '<input><ion-button class="button-solid">Create</ion-button><ion-fab-button></ion-fab-button>';
    document.body.append(page);
    page.querySelector('input')!.click();
    expect(shown()).toEqual(['Saved', 'Failed', 'Copied']);
    page.querySelector<HTMLElement>('ion-button')!.click();
    await vi.waitFor(() => expect(shown()).toEqual(['Saved', 'Copied']));

    await service.presentToast('Converted', ToastOptions.untilClosed());
    page.querySelector<HTMLElement>('ion-fab-button')!.click();
    await vi.waitFor(() => expect(shown()).not.toContain('Converted'));

    await service.presentToast('Failed again', ToastOptions.untilClosed());
    const wait = () => document.dispatchEvent(new Event('ionLoadingWillPresent'));
    wait();
    expect(shown()).toContain('Failed again');
    page.querySelector('input')!.click();
    wait();
    await vi.waitFor(() => expect(shown()).not.toContain('Failed again'));
    page.remove();
  });
});
