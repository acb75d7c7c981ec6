import { provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { ErrorHandler, NgModule, inject } from '@angular/core';
import { CrashReportErrorHandler } from './services/shell/crash-report-error-handler';

/** What the whole app shares, once: the global error handler and the road of every request. */
@NgModule({
  providers: [
    provideHttpClient(withInterceptorsFromDi()),
    { provide: ErrorHandler, useExisting: CrashReportErrorHandler },
  ],
})
export class CoreModule {
  constructor() {
    if (inject(CoreModule, { optional: true, skipSelf: true }))
      throw new Error('CoreModule is already loaded. Import it in the AppModule only');
  }
}
