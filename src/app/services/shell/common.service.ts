import { Injectable, inject } from '@angular/core';
import { UserService } from '../server/user.service';

@Injectable({ providedIn: 'root' })
export class CommonService {
  private readonly userService = inject(UserService);

  /** Whether the server's mobile API is at least the required version; parts that it lacks decide nothing. */
  async isMobileAPIVersionGTE(required: string): Promise<boolean> {
    const version = await this.userService.getMobileAPIVersion();
    if (!version) return false;
    const parts = version.split('.').map(part => parseInt(part, 10));
    for (const [index, part] of required.split('.').entries()) {
      if (Number(part) > parts[index]) return false;
      if (Number(part) < parts[index]) return true;
    }
    return true;
  }

  disableHardwareBackButton(): void {}

  enableHardwareBackButton(): void {}

  disableMenuFlyout(): void {}

  enableMenuFlyout(): void {}
}
