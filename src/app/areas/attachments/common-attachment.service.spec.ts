import { TestBed } from '@angular/core/testing';
import { onPhone } from '../../../testing/phone';
import { AlertService } from '../../base/basics/alert.service';
import { ToastService } from '../../base/basics/toast.service';
import { CommonAttachmentService } from './common-attachment.service';

const PHOTO = 'data:image/jpeg;base64,iVBORw0KGgo=';
const FEWER = 'For the best results, try attaching fewer than 100 images.';
const NO_GALLERY = 'The required permission for Gallery was not granted.';
const SETTINGS = 'Enable Access';

let told: string[];
let service: CommonAttachmentService;

function withCamera(states: object, pickImages?: () => Promise<unknown>): void {
  told = [];
  onPhone({
    Camera: {
      checkPermissions: async () => states,
      requestPermissions: async () => states,
      getPhoto: async () => ({ dataUrl: PHOTO }),
      pickImages: pickImages ?? (async () => ({ photos: [{ path: 'file:///cache/1.jpeg', format: 'jpeg' }] })),
    },
    Filesystem: {
      mkdir: async () => undefined,
      copy: async ({ to }: { to: string }) => ({ uri: `file:///data/${to}` }),
    },
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: ToastService, useValue: { presentToast: async (text: string) => told.push(text) } },
      { provide: AlertService, useValue: { present: async ({ title }: { title: string }) => told.push(title) } },
    ],
  });
  service = TestBed.inject(CommonAttachmentService);
}

it.each<[object, string[], string[]]>([
  [{ camera: 'granted', photos: 'granted' }, [], []],
  [{ camera: 'granted', photos: 'limited' }, [SETTINGS], [SETTINGS]],
  [{ camera: 'granted', photos: 'denied' }, [NO_GALLERY], [NO_GALLERY]],
  [{ camera: 'denied', photos: 'granted' }, ['The required permission for Camera was not granted.'], []],
])('what the technician allows decides over camera and gallery: %j', async (states, atCamera, atGallery) => {
  withCamera(states);
  expect(await service.takeAPhotoWithCamera()).toBe(atCamera.length ? undefined : PHOTO);
  expect(told).toEqual(atCamera);
  told.length = 0;
  expect((await service.getAPhotoWithGallery())?.length).toBe(atGallery.length ? undefined : 1);
  expect(told).toEqual(atGallery);
});

it('keeps a picked photo in a folder that the device doesn’t empty', async () => {
  withCamera({});
  const [{ path }] = (await service.getAPhotoWithGallery())!;
  expect(path).toMatch(/^file:\/\/\/data\/atts\//);
});

it.each([
  ['User cancelled photos app', FEWER],
  ['Unable to process bitmap', 'One or more files were not attached because their file type is not supported.'],
  ['Out of memory', expect.stringContaining('There was a problem attaching your files.')],
])('tells in its own words why no photo was picked: %s', async (message, text) => {
  withCamera({}, async () => Promise.reject(new Error(message)));
  expect(await service.getAPhotoWithGallery()).toBeUndefined();
  expect(told).toEqual([text]);
});
