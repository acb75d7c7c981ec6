import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class CommonService {
  async isMobileAPIVersionGTE(_required: string): Promise<boolean> {
    return false;
  }

  disableHardwareBackButton(): void {}

  enableHardwareBackButton(): void {}

  disableMenuFlyout(): void {}

  enableMenuFlyout(): void {}
}
