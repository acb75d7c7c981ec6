import { Injectable } from '@angular/core';
import { SplashScreen } from '@capacitor/splash-screen';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class SplashPluginService {
  hide$(): Observable<void> {
    return native$('SplashPluginService.hide$', () => SplashScreen.hide());
  }
}
