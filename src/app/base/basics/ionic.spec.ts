import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { AlertController } from '@ionic/angular/alert-controller';
import { ToastController } from '@ionic/angular/toast-controller';

it.each([
  ['an alert', AlertController, 'ion-alert'],
  ['an action sheet', ActionSheetController, 'ion-action-sheet'],
  ['a toast', ToastController, 'ion-toast'],
])('what a button of %s does shows on the page', async (_, controller, element) => {
  const handler = vi.fn(() => NgZone.isInAngularZone());
  const buttons = [{ text: 'Go on', handler }];
  const sheet = await TestBed.inject<AlertController>(controller as typeof AlertController).create({ buttons });
  await sheet.present();

  const { shadowRoot } = document.querySelector(element)!;
  (shadowRoot ?? sheet).querySelector('button')!.click();
  await vi.waitFor(() => expect(handler).toHaveReturnedWith(true));
});
