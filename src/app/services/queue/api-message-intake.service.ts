import { Injectable } from '@angular/core';

/** Turns the changes that pages publish into queued messages. */
@Injectable({ providedIn: 'root' })
export class ApiMessageIntakeService {
  async updateAndProcessApiMessageConfs(_configurations: object | object[]): Promise<void> {}

  /** Forgets what still waits to become a message. */
  reset(): void {}
}
