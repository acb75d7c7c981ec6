import { TestBed } from '@angular/core/testing';
import { map, timer } from 'rxjs';
import { inBrowser, onPhone } from '../../../testing/phone';
import { FileSystemPluginService } from '../device/file-system-plugin.service';
import { LogService } from './log.service';

const LINE = /^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{3}\] /gm;

describe('LogService', () => {
  const files = new Map<string, string>();
  // Each operation takes a moment, as on a phone: log files are named after the time, and no two may have the same
  // name.
  const task$ = <T>(run: () => T) => timer(1).pipe(map(run));
  const fileSystem = {
    mkdir$: () => task$(() => undefined),
    list$: () =>
      task$(() => ({ files: [...files].map(([path, text]) => ({ name: path.slice(5), size: text.length })) })),
    writeFile$: (path: string) => task$(() => !!files.set(path, '')),
    appendFile$: (path: string, text: string) => task$(() => void files.set(path, files.get(path) + text)),
    deleteFile$: (path: string) => task$(() => void files.delete(path)),
    readAsText$: (path: string) => task$(() => ({ data: files.get(path) })),
  };
  let log: LogService;

  beforeEach(() => {
    vi.spyOn(console, 'log').mockImplementation(() => {});
    onPhone();
    files.clear();
    TestBed.configureTestingModule({ providers: [{ provide: FileSystemPluginService, useValue: fileSystem }] });
    log = TestBed.inject(LogService);
  });

  const written = async (last: string): Promise<string[]> => {
    await vi.waitFor(() => expect([...files.values()].join('')).toContain(last));
    return [...files.values()].map(text => text.replace(LINE, ''));
  };

  it('keeps what was logged before it was ready, in order, and begins a new file after the last line of one', async () => {
    log.log('before');
    await log.init({ fileMaxLines: 4 });
    log.err('after');
    log.log('next');
    const [first, second] = await written('next');
    expect(first).toMatch(
      /^before\r\nInitialising file logger\r\nFile logger initialised at new file: log\.[\d_-]{23}\.log\r\nERROR! after\r\n$/,
    );
    expect(second).toBe('next\r\n');
  });

  it.each([
    ['continues a small file after removing the oldest', [500_000, 400_000, 300_000, 100_000], [2, 3, 4], false],
    ['leaves a full file alone', [200_000], [1], true],
  ])('%s', async (_, sizes, kept, hasNew) => {
    files.set('logs/other', 'x'.repeat(2_000_000));
    sizes.forEach((size, index) => files.set(`logs/log.${index + 1}`, 'x'.repeat(size)));
    await log.init(log.getLoggingConfig());
    const names = [...files.keys()].slice(1);
    expect(names.slice(0, kept.length)).toEqual(kept.map(index => `logs/log.${index}`));
    expect(names.length > kept.length).toBe(hasNew);
    const text = await log.getTheLogs();
    expect(text.startsWith('\n')).toBe(true);
    expect(text.length).toBeGreaterThan(2_000_000);
  });

  it.each<[string, unknown, unknown, string]>([
    ['texts', 'gone', 'site 7', ' #ERROR: read failed. error: gone Data: site 7 '],
    ['objects', { code: 5 }, { id: 7 }, '#ERROR: read failed. error: {"code":5}Data: {"id":7}'],
    ['what nobody may read', { access_token: 'ab12' }, undefined, '#ERROR: read failed. error: {"access_token":"…"}'],
  ])('writes %s', async (_, error, data, line) => {
    await log.init({});
    log.log('read failed.', error, data);
    expect((await written('read failed'))[0]).toContain(`\r\n${line}\r\n`);
  });

  it('writes the message of a nested failure, and whatever has no JSON', async () => {
    await log.init({});
    const circular: Record<string, unknown> = {};
    circular['self'] = circular;
    log.err('first', { error: Object.assign(new Error('disk full'), { code: 'F9' }) });
    log.err('second', circular);
    const [text] = await written('second');
    expect(text).toContain('ERROR! first: {"error":{"code":"F9","message":"disk full","stack":"Error: disk full');
    expect(text).toContain('ERROR! second: [object Object]');
  });

  it('discards everything in a browser', async () => {
    inBrowser();
    await log.init({});
    log.log('lost');
    expect([files.size, await log.getTheLogs()]).toEqual([0, '']);
  });
});
