import { HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';
import { environment } from './environment';

/** Carries requests for a tenant of the development domains to the host that this page came from. */
@Injectable()
export class DevelopmentHostInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const [, build, suffix, path] = /^https:\/\/([^./]+)(\.[^/]+)(\/.*)$/.exec(request.url) ?? [];
    if (!environment.DOMAIN_SUFFIXES.includes(suffix)) return next.handle(request);
    return next.handle(request.clone({ url: `/tenant/${build}${path}` }));
  }
}
