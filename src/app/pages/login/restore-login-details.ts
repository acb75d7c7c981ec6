import { inject } from '@angular/core';
import { CanActivateFn } from '@angular/router';
import { UserService } from '../../base/server/user.service';
import { LoginService } from '../../shell/session/login.service';

/** A phone short of memory starts the app anew on the page that was open; that page then works on the stored details. */
export const restoreLoginDetails: CanActivateFn = async () => {
  const { navParams } = inject(LoginService);
  const userService = inject(UserService);
  if (!navParams.loginDetails) {
    const user = await userService.get().catch(() => null);
    navParams.loginDetails = structuredClone((user ?? userService.create()).loginDetails);
  }
  return true;
};
