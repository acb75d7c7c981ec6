import { platformBrowser } from '@angular/platform-browser';
// Loaded before Ionic starts, or the phone's back button goes back in the web view's history and knows no dialogs.
import '@capacitor/app';
// Whoever defines it first has the icon, and each of Ionic's components would bring its own.
import './app/base/basics/icon';
import { AppModule } from './app/app.module';
import { takeDecimalCommas } from './app/base/basics/decimal-comma';

takeDecimalCommas();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch(error => console.error(error));
