import { provideZoneChangeDetection } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';

/** Providers for all specs, which their components find in the app, too. */
export default [provideZoneChangeDetection(), provideIonicAngular(), provideTranslateService()];
