import { TestBed } from '@angular/core/testing';
import type { AlertButton } from '@ionic/angular';
import { Platform } from '@ionic/angular/platform';
import { pressBackButton } from '../../../testing/press-back-button';
import { AlertService } from './alert.service';

const shown = (): HTMLIonAlertElement => document.querySelector('ion-alert')!;
const buttons = (): string[] => shown().buttons.map(button => (button as AlertButton).text);
const press = (text: string): void =>
  [...shown().querySelectorAll('button')].find(button => button.textContent === text)!.click();
const closed = (): Promise<void> => vi.waitFor(() => expect(shown()).toBeNull());

describe('AlertService', () => {
  it('asks before it proceeds, with the back button locked until it closes', async () => {
    const goBack = vi.fn();
    TestBed.inject(Platform).backButton.subscribeWithPriority(100, goBack);
    const proceedHandler = vi.fn();
    const options = { title: 'Logout?', type: 'confirm', proceedText: 'Yes', proceedHandler } as const;
    const service = TestBed.inject(AlertService);

    await service.present(options, true);
    expect(buttons()).toEqual(['Cancel', 'Yes']);
    pressBackButton();
    expect(goBack).not.toHaveBeenCalled();
    press('Cancel');
    await closed();
    expect(proceedHandler).not.toHaveBeenCalled();
    pressBackButton();
    expect(goBack).toHaveBeenCalledOnce();

    await Promise.all([service.present(options), service.present(options)]);
    expect(document.querySelectorAll('ion-alert')).toHaveLength(1);
    press('Yes');
    await closed();
    expect(proceedHandler).toHaveBeenCalledOnce();
  });

  it('hands over what was entered, and closes while that is still being worked on', async () => {
    const proceedHandler = vi.fn(() => new Promise(() => {}));
    await TestBed.inject(AlertService).present({
      requiresInput: true,
      inputName: 'serial',
      inputValue: 'A-7',
      proceedHandler,
    });
    expect(buttons()).toEqual(['OK']);
    press('OK');
    await closed();
    expect(proceedHandler).toHaveBeenCalledWith({ serial: 'A-7' });
  });
});
