import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

/**
 * For pages that live on what the page before hands to them. An iPhone short of memory loads the app again at the address
 * that it showed; then the app starts as usual.
 */
export const openedInApp: CanActivateFn = () => {
  const router = inject(Router);
  return router.navigated || router.parseUrl('/login');
};
