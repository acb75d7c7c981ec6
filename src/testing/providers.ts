import { provideZoneChangeDetection } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';

/** What components find in the running app, provided to every spec. */
export default [provideZoneChangeDetection(), provideIonicAngular(), provideTranslateService()];
