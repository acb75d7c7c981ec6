import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { UserService } from '../../base/server/user.service';

/** Leads to the login when no employee is logged in. */
export const loggedIn: CanActivateFn = async () => {
  const router = inject(Router);
  const user = await inject(UserService).get();
  return user?.employeeId ? true : router.parseUrl('/login');
};
