import { inject } from '@angular/core';
import { CanActivateFn } from '@angular/router';
import { UserService } from '../../base/server/user.service';
import { LoginService } from '../../shell/session/login.service';

/** Hands the stored login details to a page that was open when a phone short of memory restarted the app. */
export const restoreLoginDetails: CanActivateFn = async () => {
  const { navParams } = inject(LoginService);
  const userService = inject(UserService);
  if (!navParams.loginDetails) {
    const user = await userService.get().catch(() => null);
    navParams.loginDetails = structuredClone((user ?? userService.create()).loginDetails);
  }
  return true;
};
