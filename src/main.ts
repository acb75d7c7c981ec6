import { platformBrowser } from '@angular/platform-browser';
// This must load before Ionic starts. Otherwise the phone's back button only goes back in the web view's history, and
// closes no dialogs.
import '@capacitor/app';
// Must load before Ionic's components. The first to define the icon element wins, and they would bring Ionic's own.
import './app/base/basics/icon';
import { AppModule } from './app/app.module';
import { takeDecimalCommas } from './app/base/basics/decimal-comma';
import { ignoreSecondTaps } from './app/base/basics/double-tap';

takeDecimalCommas();
ignoreSecondTaps();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch(error => console.error(error));
