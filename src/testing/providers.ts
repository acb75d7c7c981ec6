import { provideZoneChangeDetection } from '@angular/core';
import { provideTranslateService } from '@ngx-translate/core';
import { provideIonic } from '../app/base/basics/ionic';

/** What components find in the running app, provided to every spec. */
export default [provideZoneChangeDetection(), provideIonic(), provideTranslateService()];
