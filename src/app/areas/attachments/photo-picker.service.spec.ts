import { TestBed } from '@angular/core/testing';
import { PermissionState } from '@capacitor/core';
import { of, throwError } from 'rxjs';
import { AlertService } from '../../base/basics/alert.service';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { CameraPluginService, PhotoWithBase64 } from '../../base/device/camera-plugin.service';
import { PhotoPickerService } from './photo-picker.service';

const photo = { imageName: 'valve.jpg' } as PhotoWithBase64;

it.each([
  ['granted', 'granted', [photo], undefined],
  ['granted', 'limited', [], 'Enable Access'],
  ['granted', 'denied', [], 'The required permission for Gallery was not granted.'],
  ['denied', 'limited', [], 'The required permission for Camera was not granted.'],
])('photos with the camera %s and the gallery %s', async (camera, photos, expected, said) => {
  const told: unknown[] = [];
  const states = { camera: camera as PermissionState, photos: photos as PermissionState | 'limited' };
  const plugin = {
    checkAndRequestPermissions$: () => of(states),
    getPhotoWithBase64$: () => of(photo),
    pickImageWithBase64$: () => of([photo]),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: CameraPluginService, useValue: plugin },
      { provide: AlertService, useValue: { present: async ({ title }: { title: string }) => told.push(title) } },
      { provide: ToastService, useValue: { presentToast: async (text: string) => told.push(text) } },
    ],
  });
  const picker = TestBed.inject(PhotoPickerService);
  expect([await picker.takePhoto(), await picker.pickPhotos(1)]).toEqual([expected, expected]);
  expect(told).toEqual(said ? [said, said] : []);
});

it('gives no photos if the camera fails', async () => {
  const plugin = {
    checkAndRequestPermissions$: () => of({ camera: 'granted', photos: 'granted' }),
    getPhotoWithBase64$: () => throwError(() => new Error('User cancelled photos app')),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: CameraPluginService, useValue: plugin },
      { provide: LogService, useValue: { err: () => {} } },
    ],
  });
  expect(await TestBed.inject(PhotoPickerService).takePhoto()).toEqual([]);
});
