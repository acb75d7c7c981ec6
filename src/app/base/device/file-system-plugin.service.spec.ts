import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { FileService } from '../../areas/files/file.service';
import { ErrorService } from '../basics/error.service';
import { LogService } from '../basics/log.service';
import { FileSystemPluginService } from './file-system-plugin.service';

/** The files that the mocked plugin has written, by their paths. */
const files = new Map<string, Buffer>();
const Filesystem = {
  async writeFile({ path, data }: { path: string; data: string }) {
    files.set(path, Buffer.from(data, 'base64'));
  },
  async appendFile({ path, data }: { path: string; data: string }) {
    files.set(path, Buffer.concat([files.get(path)!, Buffer.from(data, 'base64')]));
  },
  async rename({ from, to }: { from: string; to: string }) {
    files.set(to, files.get(from)!);
    files.delete(from);
  },
  getUri: async ({ path }: { path: string }) => ({ uri: `file:///data/${path}` }),
  mkdir: vi.fn(),
  copy: vi.fn(),
};

describe('Files on the device', () => {
  const reports = vi.fn();
  const logged = vi.fn();

  beforeEach(() => {
    onPhone({ Filesystem });
    for (const mock of [reports, logged, Filesystem.mkdir, Filesystem.copy]) mock.mockReset();
    TestBed.configureTestingModule({
      providers: [
        { provide: ErrorService, useValue: { throw: reports } },
        { provide: LogService, useValue: { err: logged } },
      ],
    });
  });

  it('writes a large file whole, byte by byte the same', async () => {
    const content = Uint8Array.from({ length: 2.5 * 1024 * 1024 }, (_, index) => (index * 7) % 256);
    const fileSystem = TestBed.inject(FileSystemPluginService);
    expect(await firstValueFrom(fileSystem.writeBlob$('atts/plan.pdf', new Blob([content])))).toBe(
      'file:///data/atts/plan.pdf',
    );
    expect([...files.keys()]).toEqual(['atts/plan.pdf']);
    expect(files.get('atts/plan.pdf')!.equals(content)).toBe(true);
  });

  it('leaves no half file under the name of a whole one', async () => {
    files.set('atts/plan.pdf', Buffer.from('old'));
    vi.spyOn(Filesystem, 'appendFile').mockRejectedValue(new Error('disk full'));
    const fileSystem = TestBed.inject(FileSystemPluginService);
    await expect(firstValueFrom(fileSystem.writeBlob$('atts/plan.pdf', new Blob(['new'])))).rejects.toThrow(
      'disk full',
    );
    expect(String(files.get('atts/plan.pdf'))).toBe('old');
  });

  it('reports a missing path', async () => {
    const fileSystem = TestBed.inject(FileSystemPluginService);
    await expect(firstValueFrom(fileSystem.writeBlob$('', new Blob()))).rejects.toThrow(new Error('e-007-000-000'));
    expect(reports).toHaveBeenCalledOnce();
  });

  it.each([
    ['report.final.pdf', 'A1B2.tmp', 'atts/A1B2.tmp/A1B2.pdf'],
    ['README', 'A1B2', 'atts/A1B2/A1B2'],
    ['photo.jpg', '../../databases/A1.tmp', 'atts/.._.._databases_A1.tmp/.jpg'],
    ['photo.jpg', '..', 'atts/_/.jpg'],
  ])('keeps a copy of %s, which the server calls %s, as %s', async (name, temporaryName, target) => {
    Filesystem.mkdir.mockRejectedValue(Object.assign(new Error('taken'), { code: 'OS-PLUG-FILE-0010' }));
    Filesystem.copy.mockImplementation(async ({ to }) => ({ uri: to }));
    const fileService = TestBed.inject(FileService);
    expect(await fileService.copyFiles(name, temporaryName, 'file:///cache/my%20photo.jpg')).toBe(target);
    expect(Filesystem.copy).toHaveBeenCalledWith(
      expect.objectContaining({ from: 'file:///cache/my photo.jpg', directory: undefined, toDirectory: 'DATA' }),
    );
    expect(logged).toHaveBeenCalledExactlyOnceWith(expect.any(String), new Error('Directory exists'));

    Filesystem.copy.mockRejectedValue(new Error('gone'));
    await expect(fileService.copyFiles(name, temporaryName, 'file:///cache/photo.jpg')).rejects.toBe(false);
  });
});
