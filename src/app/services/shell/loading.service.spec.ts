/*
 * Checks the loader by what stands in the document, not by the service's inner state. The cases
 * cover overlapping calls, the text, closing by itself and closing after a list is drawn. Real
 * timers serve the opening, and fake ones step through the long waits.
 */
import { TestBed } from '@angular/core/testing';
import { LoadingService } from './loading.service';

/**
 * One text for each loader in the document, so an empty list means that none shows.
 */
const shown = (): string[] => [...document.querySelectorAll('ion-loading')].map(loader => String(loader.message));

describe('LoadingService', () => {
  let service: LoadingService;
  beforeEach(() => {
    vi.spyOn(console, 'log').mockReturnValue();
    service = TestBed.inject(LoadingService);
  });
  afterEach(async () => {
    await service.dismiss();
    vi.useRealTimers();
  });

  it('makes one loader for two quick calls, and closes it even while it is being made', async () => {
    // Neither call is awaited, so `dismiss` arrives while the loader may still be in the making.
    void service.present({ content: 'Saving' });
    void service.present({ content: 'Loading' });
    await service.dismiss();
    expect(shown()).toEqual([]);
  });

  it('keeps its text until it is told another', async () => {
    await service.present();
    // A second `present` must not replace the text of the open loader, which is why the default
    // text is still expected below; only an explicit update changes it.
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

  it('closes once the list is drawn, and at the latest after a while', async () => {
    await service.present();
    await service.dismissAfterLoad([], 'row');
    expect(shown()).toEqual([]);

    for (const appears of [true, false]) {
      // `present` is awaited, and under fake timers it could wait for a timer that nobody
      // advances. The clock is replaced only afterwards.
      vi.useRealTimers();
      await service.present();
      vi.useFakeTimers();
      void service.dismissAfterLoad([1], 'row');
      // A second has passed without a row, so the loader must still show.
      await vi.advanceTimersByTimeAsync(1000);
      expect(shown()).toHaveLength(1);
      if (appears) document.body.insertAdjacentHTML('beforeend', '<p class="row"></p>');
      // With a row, 100 ms more must be enough. Without one, the loader must be gone 11 seconds
      // after the call, 1 and then 10.
      await vi.advanceTimersByTimeAsync(appears ? 100 : 10_000);
      // Left in place, the row of the first round would count as drawn in the second.
      document.querySelector('.row')?.remove();
      expect(shown()).toEqual([]);
    }
  });
});
