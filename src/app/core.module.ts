import { provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { NgModule, inject } from '@angular/core';

/** What the whole app shares, once: the global error handler and the road of every request. */
@NgModule({ providers: [provideHttpClient(withInterceptorsFromDi())] })
export class CoreModule {
  constructor() {
    if (inject(CoreModule, { optional: true, skipSelf: true }))
      throw new Error('CoreModule is already loaded. Import it in the AppModule only');
  }
}
