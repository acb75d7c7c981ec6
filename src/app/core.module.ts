import { HTTP_INTERCEPTORS, provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { ErrorHandler, NgModule, inject } from '@angular/core';
import { environmentProviders } from '../environments/providers';
import { AuthorizationInterceptor } from './base/server/authorization.interceptor';
import { IdempotencyKeyInterceptor } from './base/server/idempotency-key.interceptor';
import { CrashReportErrorHandler } from './shell/reports/crash-report-error-handler';

/** What the whole app shares, once: the global error handler and the road of every request. */
@NgModule({
  providers: [
    { provide: ErrorHandler, useExisting: CrashReportErrorHandler },
    provideHttpClient(withInterceptorsFromDi()),
    // In the order in which a request passes them.
    { provide: HTTP_INTERCEPTORS, useClass: AuthorizationInterceptor, multi: true },
    { provide: HTTP_INTERCEPTORS, useClass: IdempotencyKeyInterceptor, multi: true },
    environmentProviders,
  ],
})
export class CoreModule {
  constructor() {
    if (inject(CoreModule, { optional: true, skipSelf: true }))
      throw new Error('CoreModule is already loaded. Import it in the AppModule only');
  }
}
