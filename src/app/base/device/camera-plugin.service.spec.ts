import { TestBed } from '@angular/core/testing';
import { CameraPermissionType } from '@capacitor/camera';
import { firstValueFrom } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { CameraPluginService } from './camera-plugin.service';

const Camera = { checkPermissions: vi.fn(), requestPermissions: vi.fn(), pickImages: vi.fn() };
const Filesystem = { readFile: vi.fn() };

describe('CameraPluginService', () => {
  beforeEach(() => onPhone({ Camera, Filesystem }));

  const BOTH: CameraPermissionType[] = ['camera', 'photos'];

  it.each([
    ['nothing', BOTH, { camera: 'granted', photos: 'limited' }, 0],
    ['nothing of a device that reports no photos', BOTH, { camera: 'granted' }, 0],
    ['everything when one is missing', BOTH, { camera: 'prompt', photos: 'granted' }, 1],
    ['nothing when only what it does not need is missing', ['photos'], { camera: 'prompt', photos: 'granted' }, 0],
  ] as const)('asks for %s', async (_, permissions, states, times) => {
    Camera.checkPermissions.mockResolvedValue(states);
    Camera.requestPermissions.mockReset().mockResolvedValue({ camera: 'granted', photos: 'granted' });
    await firstValueFrom(TestBed.inject(CameraPluginService).checkAndRequestPermissions$([...permissions]));
    expect(Camera.requestPermissions.mock.calls).toEqual(Array(times).fill([{ permissions }]));
  });

  it('gives the picked photos in picking order, however long each takes to read', async () => {
    Camera.pickImages.mockResolvedValue({ photos: [{ path: 'file:///cache/b.jpg' }, { path: 'file:///cache/a.png' }] });
    Filesystem.readFile.mockImplementation(async ({ path }) => {
      if (path.endsWith('b.jpg')) await new Promise(resolve => setTimeout(resolve, 5));
      return { data: path.endsWith('b.jpg') ? 'Qg==' : 'QQ==' };
    });
    const service = TestBed.inject(CameraPluginService);
    expect(await firstValueFrom(service.pickImageWithBase64$())).toEqual([
      { imageName: 'b.jpg', base64: 'Qg==', displayImagePrefix: 'data:image/*;base64,' },
      { imageName: 'a.png', base64: 'QQ==', displayImagePrefix: 'data:image/*;base64,' },
    ]);
    Camera.pickImages.mockResolvedValue({ photos: [] });
    expect(await firstValueFrom(service.pickImageWithBase64$())).toEqual([]);
  });
});
