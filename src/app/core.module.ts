import { HTTP_INTERCEPTORS, provideHttpClient, withInterceptorsFromDi, withXhr } from '@angular/common/http';
import { ErrorHandler, NgModule, inject } from '@angular/core';
import { environmentProviders } from '../environments/providers';
import { AreaMessagesService } from './area-messages.service';
import { LOG_FILES } from './base/basics/log.service';
import { FileSystemPluginService } from './base/device/file-system-plugin.service';
import { MESSAGE_KINDS } from './base/queue/message-kinds';
import { AuthorizationInterceptor } from './base/server/authorization.interceptor';
import { IdempotencyKeyInterceptor } from './base/server/idempotency-key.interceptor';
import { LostConnectionInterceptor } from './base/server/lost-connection.interceptor';
import { CrashReportErrorHandler } from './shell/reports/crash-report-error-handler';

/** What the whole app shares: the global error handler, and the interceptors that every request passes. */
@NgModule({
  providers: [
    { provide: ErrorHandler, useExisting: CrashReportErrorHandler },
    // Uses XMLHttpRequest, because `fetch` doesn't report the progress of an upload.
    provideHttpClient(withInterceptorsFromDi(), withXhr()),
    // A request passes the interceptors in this order.
    { provide: HTTP_INTERCEPTORS, useClass: AuthorizationInterceptor, multi: true },
    { provide: HTTP_INTERCEPTORS, useClass: IdempotencyKeyInterceptor, multi: true },
    { provide: HTTP_INTERCEPTORS, useClass: LostConnectionInterceptor, multi: true },
    { provide: LOG_FILES, useExisting: FileSystemPluginService },
    { provide: MESSAGE_KINDS, useExisting: AreaMessagesService },
    environmentProviders,
  ],
})
export class CoreModule {
  constructor() {
    if (inject(CoreModule, { optional: true, skipSelf: true }))
      throw new Error('CoreModule is already loaded. Import it in the AppModule only');
  }
}
