import { Injectable, NgZone, inject } from '@angular/core';
import type { Agent } from '@pendo/agent';
import { Observable, defer } from 'rxjs';
import { environment } from '../../../environments/environment';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';

/** Product analytics, off without a key. Nobody waits for the agent, and its failures are ignored. */
@Injectable({ providedIn: 'root' })
export class PendoService {
  private readonly configService = inject(ConfigService);
  private readonly userService = inject(UserService);
  private readonly zone = inject(NgZone);

  private agent?: Promise<Agent | void>;

  intializePendo$(): Observable<void> {
    return defer(async () => {
      this.teardownPendo();
      if (environment.PENDO_API_KEY) this.agent = this.apart(() => this.start());
    });
  }

  /** Stops the agent. One that is still loading stops as soon as it has loaded. */
  teardownPendo(): void {
    void this.apart(async () => (await this.agent)?.teardown());
  }

  /** Inside Angular, every event that the agent can't send would count as an error of the app. */
  private apart<T>(action: () => Promise<T>): Promise<T | void> {
    return this.zone.runOutsideAngular(() => action().catch(() => {}));
  }

  private async start(): Promise<Agent> {
    const options = await this.createOptions();
    const { initialize } = await import('@pendo/agent');
    return initialize({
      ...options,
      apiKey: environment.PENDO_API_KEY,
      // The default region of the analytics service.
      env: 'io',
      // Without these three options, the agent would load scripts for its guides and its own tools.
      assets: { host: '', localOnly: true },
      disableDesigner: true,
      guides: { disabled: true },
    });
  }

  private async createOptions(): Promise<object> {
    const user = (await this.userService.get())!;
    const config = await this.configService.get();
    if (!config?.salesforceID)
      console.log('Pendo Service, createOptions(), Pendo will initialise without Salesforce ID.');
    const buildURL = this.userService.getBuildURL(user);
    return {
      account: {
        id: config?.salesforceID || undefined,
        tarvexVersion: config?.tarvexVersion ?? '',
        tarvexBuild: buildURL,
        tarvexCountry: config?.settings.country ?? '',
      },
      visitor: {
        id: `${buildURL}-${user.employeeId}`,
        language: user.preferredLanguage,
        mobVersion: user.appVersion ?? '',
      },
    };
  }
}
