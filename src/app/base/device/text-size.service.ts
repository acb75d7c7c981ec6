import { Injectable } from '@angular/core';
import { TextZoom } from '@capacitor/text-zoom';
import { Observable, switchMap } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class TextSizeService {
  /**
   * Lets what stands around a text grow with it, as on an iPhone. Android's web view enlarges the letters alone, and they
   * cover each other.
   */
  adopt$(): Observable<void> {
    return native$('TextZoom.getPreferred$', () => TextZoom.getPreferred()).pipe(
      switchMap(({ value }) => {
        document.documentElement.style.fontSize = `${value * 100}%`;
        return TextZoom.set({ value: 1 });
      }),
    );
  }
}
