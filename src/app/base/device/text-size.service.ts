import { Injectable } from '@angular/core';
import { TextZoom } from '@capacitor/text-zoom';
import { Observable, switchMap } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class TextSizeService {
  /**
   * Applies the text size that the user has set on the phone to the whole layout. Android's web view would otherwise
   * enlarge only the letters, which would then cover each other.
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
