import { HTTP_INTERCEPTORS } from '@angular/common/http';
import { Provider } from '@angular/core';
import { DevelopmentHostInterceptor } from './development-host.interceptor';

export const environmentProviders: Provider[] = [
  { provide: HTTP_INTERCEPTORS, useClass: DevelopmentHostInterceptor, multi: true },
];
