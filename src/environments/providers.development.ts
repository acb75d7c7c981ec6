import { HTTP_INTERCEPTORS } from '@angular/common/http';
import { Provider } from '@angular/core';
import { ROUTES, Routes } from '@angular/router';
import { DevelopmentHostInterceptor } from './development-host.interceptor';

const routes: Routes = [
  { path: 'gallery', loadComponent: () => import('../app/pages/shell/gallery/gallery.page').then(m => m.GalleryPage) },
];

export const environmentProviders: Provider[] = [
  { provide: HTTP_INTERCEPTORS, useClass: DevelopmentHostInterceptor, multi: true },
  { provide: ROUTES, useValue: routes, multi: true },
];
