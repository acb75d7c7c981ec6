import { provideZoneChangeDetection } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';

/** What the specs' components find in the app. */
export default [provideZoneChangeDetection(), provideIonicAngular(), provideTranslateService()];
