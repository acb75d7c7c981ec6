import { HttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer } from '../../../testing/server';
import { LoadingService } from './loading.service';

const shown = (): string[] => [...document.querySelectorAll('ion-loading')].map(loader => String(loader.message));

describe('LoadingService', () => {
  let service: LoadingService;
  beforeEach(() => {
    vi.spyOn(console, 'log').mockReturnValue();
    TestBed.configureTestingModule({ providers: [withServer()] });
    service = TestBed.inject(LoadingService);
  });
  afterEach(async () => {
    vi.useRealTimers();
    await service.dismiss();
  });

  it('makes one loader for two quick calls, and closes it even while it is being made', async () => {
    void service.present({ content: 'Saving' });
    void service.present({ content: 'Loading' });
    await service.dismiss();
    expect(shown()).toEqual([]);
  });

  it('keeps its text until it is told another', async () => {
    await service.present();
    await service.present({ content: 'Loading' });
    expect(shown()).toEqual(['Please wait...']);
    await service.updateContentOrPresent('Page 2');
    expect(shown()).toEqual(['Page 2']);
  });

  it('can be shown again after it closed by itself', async () => {
    await service.present({ content: 'Short', duration: 1 });
    await vi.waitFor(() => expect(shown()).toEqual([]));
    await service.updateContentOrPresent('Next');
    expect(shown()).toEqual(['Next']);
  });

  it('offers a way back after ten seconds, which ends the awaited requests like a lost connection', async () => {
    const api = TestBed.inject(HttpClient);
    const failures: [string, number][] = [];
    const ask = (url: string) => api.post(url, {}).subscribe({ error: ({ status }) => failures.push([url, status]) });
    const back = () => document.querySelector<HTMLElement>('ion-loading ion-button');
    ask('before');
    await nextRequest('before');
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    await service.present();
    await vi.advanceTimersByTimeAsync(11_000);
    expect(back()).toBeNull();
    ask('awaited');
    await vi.advanceTimersByTimeAsync(1000);
    back()!.click();
    ask('next step');
    vi.useRealTimers();
    const ended = [
      ['awaited', 0],
      ['next step', 0],
    ];
    await vi.waitFor(() => expect(failures).toEqual(ended));
    await service.dismiss();
    await service.present();
    ask('once more');
    await nextRequest('once more');
    expect(failures).toEqual(ended);
  });

  it.each([
    ['at once for an empty list', [], 0],
    ['when the rows are drawn', ['<p class="row"></p>'], 1000],
    ['after a while when none ever is', ['<p></p>'], 10_000],
  ])('closes %s', async (_, rows, after) => {
    await service.present();
    vi.useFakeTimers();
    void service.dismissAfterLoad(rows, 'row');
    if (after) {
      await vi.advanceTimersByTimeAsync(after - 100);
      expect(shown()).toHaveLength(1);
      document.body.insertAdjacentHTML('beforeend', rows[0]);
    }
    await vi.waitFor(() => expect(shown()).toEqual([]));
    document.querySelector('.row')?.remove();
  });
});
