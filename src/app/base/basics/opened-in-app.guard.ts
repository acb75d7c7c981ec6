import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { NavParamsService } from './nav-params.service';

/**
 * For pages that need the records of the previous page. An iPhone that is short of memory reloads the app at its last
 * address, without these records. It then starts at the login page, as usual.
 */
export const openedInApp: CanActivateFn = () => {
  const router = inject(Router);
  // When the app starts, it may itself reopen a page with this guard. It hands over the records first, so the page is
  // allowed.
  const hasParams = Object.keys(inject(NavParamsService).navParams).length > 0;
  return router.navigated || hasParams || router.parseUrl('/login');
};
