import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { CameraPluginService } from './camera-plugin.service';

const Camera = { checkPermissions: vi.fn(), requestPermissions: vi.fn(), pickImages: vi.fn() };
const Filesystem = { readFile: vi.fn() };

describe('CameraPluginService', () => {
  beforeEach(() => onPhone({ Camera, Filesystem }));

  it.each([
    ['nothing', { camera: 'granted', photos: 'limited' }, 0],
    ['nothing of a device that reports no photos', { camera: 'granted' }, 0],
    ['everything when one is missing', { camera: 'prompt', photos: 'granted' }, 1],
  ])('asks for %s', async (_, states, times) => {
    Camera.checkPermissions.mockResolvedValue(states);
    Camera.requestPermissions.mockReset().mockResolvedValue({ camera: 'granted', photos: 'granted' });
    await firstValueFrom(TestBed.inject(CameraPluginService).checkAndRequestPermissions$());
    expect(Camera.requestPermissions.mock.calls).toEqual(Array(times).fill([{ permissions: ['camera', 'photos'] }]));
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
