import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { NavParamsService } from './nav-params.service';

/**
 * For pages that live on what the page before hands to them. An iPhone short of memory loads the app again at the address
 * that it showed; then the app starts as usual.
 */
export const openedInApp: CanActivateFn = () => {
  const router = inject(Router);
  // The start itself can lead back to such a page.
  const hasParams = Object.keys(inject(NavParamsService).navParams).length > 0;
  return router.navigated || hasParams || router.parseUrl('/login');
};
