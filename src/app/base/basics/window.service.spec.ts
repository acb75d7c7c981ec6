import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { WindowService } from './window.service';

class Dialog {}

it('opens one window for two quick taps, and another once that is closed', async () => {
  const create = async () => ({ present: async () => {}, onDidDismiss: async () => ({ data: 'chosen' }) });
  TestBed.configureTestingModule({ providers: [{ provide: ModalController, useValue: { create } }] });
  const windows = TestBed.inject(WindowService);
  expect(await Promise.all([windows.open(Dialog), windows.open(Dialog)])).toEqual(['chosen', undefined]);
  expect(await windows.open(Dialog)).toBe('chosen');
});
