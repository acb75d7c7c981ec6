import { TestBed } from '@angular/core/testing';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { NextStepsService } from './next-steps.service';

it('a toast that stays until it is closed can still be read beside the steps', async () => {
  await TestBed.inject(ToastService).presentToast('Already created: Lee', ToastOptions.untilClosed());
  const step = TestBed.inject(NextStepsService).ask('Sent', ['Go on'], 'success');
  const sheet = await vi.waitUntil(() => document.querySelector('ion-action-sheet'));
  await vi.waitFor(async () => expect(await sheet.dismiss('Go on')).toBe(true));
  expect(await step).toBe('Go on');
  expect(document.querySelector('ion-toast')?.message).toBe('Already created: Lee');
});
