import { ErrorHandler, Injectable, inject } from '@angular/core';
import type { RaygunPayload, RaygunStatic } from 'raygun4js';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../environments/environment';
import { failureText } from '../../base/basics/failure-text';
import { toLogText } from '../../base/basics/log-text';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { DeviceAppService } from '../../base/device/device-app.service';
import { UserService } from '../../base/server/user.service';

/** The person whose device a crash report comes from. */
interface CrashReportUser {
  identifier: string;
  email: string;
  firstName: string;
  fullName: string;
}

/**
 * How long a report waits for the user record, in milliseconds. An app that fails to start never opens its database.
 */
const USER_WAIT_LIMIT = 3000;

const PROJECT_LISTS = [
  'sections',
  'attachments',
  'auditCompletions',
  'siteAttachments',
  'siteAttachmentFolders',
  'jobAttachments',
  'attachmentFolders',
];

/** Receives every error that nobody handled, and reports it to the developers if the build has a key for that. */
@Injectable({ providedIn: 'root' })
export class CrashReportErrorHandler implements ErrorHandler {
  private readonly deviceAppService = inject(DeviceAppService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly userService = inject(UserService);

  private readonly client = environment.RAYGUN_API_KEY
    ? this.loadClient().catch(error => console.error(error))
    : undefined;

  private lastTrace = '';

  handleError(error: unknown): void {
    const { message, stack } = (error ?? {}) as Partial<Error>;
    // The message and the stack go along as texts, because a phone's own log shows little else.
    console.error(error, message, stack);
    // A report that fails must not cause the next one.
    this.report(error).catch(failure => console.error(failure));
  }

  setUser({ identifier, email, fullName, firstName }: CrashReportUser): void {
    void this.client?.then(client => client?.setUser(identifier, false, email, fullName, firstName));
  }

  private async loadClient(): Promise<RaygunStatic> {
    await import('raygun4js');
    // Uses the global `Raygun`, because what the package exports works only once the page has loaded.
    const { Raygun } = window as unknown as { Raygun: RaygunStatic };
    Raygun.init(environment.RAYGUN_API_KEY, { captureUnhandledRejections: false });
    Raygun.saveIfOffline(true);
    Raygun.onBeforeSend(onBeforeSend);
    // Breadcrumbs would tell what the technician tapped, and copy every answer of the server.
    Raygun.disableAutoBreadcrumbs();
    return Raygun;
  }

  private async report(error: unknown): Promise<void> {
    const client = await this.client;
    if (!client) return;
    // An error without a stack is sent as text, because the client wouldn't find its message.
    const stack = (error as Error | undefined)?.stack;
    const text = failureText(error) || `Thrown: ${toLogText(error)}`;
    // A broken template throws the same error whenever Angular checks it. Only the end of the trace differs.
    const trace = (stack || text).slice(0, 500);
    if (trace === this.lastTrace) return;
    this.lastTrace = trace;

    const device = await firstValueFrom(this.deviceAppService.getDeviceInfo()).catch(() => undefined);
    if (device) client.setVersion(device.appVersion);
    const user = await Promise.race([
      this.userService.get(),
      new Promise<null>(resolve => setTimeout(resolve, USER_WAIT_LIMIT, null)),
    ]);
    const buildURL = user ? this.userService.getBuildURL(user) : 'NO_USER_INFO';
    client.send((stack ? error : text) as Error, {
      deviceInfo: { ...device, buildURL },
      navParams: this.getNavParams(),
    });
  }

  /** The parameters of the open page, without its longest lists and without anything secret. */
  private getNavParams(): object | string {
    const { navParams } = this.navParamsService;
    const text = toLogText({
      ...navParams,
      schedule: without(['materialUsed'], navParams['schedule']),
      projectInfo: without(PROJECT_LISTS, navParams['projectInfo']),
    });
    // Records that refer to each other can't be written as JSON. `toLogText` gives another text for them.
    return text.startsWith('{') ? JSON.parse(text) : text;
  }
}

const without = (names: string[], record: unknown) =>
  record ? { ...record, ...Object.fromEntries(names.map(name => [name, 'Object removed'])) } : 'undefined';

/** On iOS the app's files have `capacitor` addresses, which the reporting service doesn't know. */
function onBeforeSend(payload: RaygunPayload): RaygunPayload {
  for (const frame of payload.Details.Error.StackTrace) frame.FileName = frame.FileName.replace(/^capacitor/, 'http');
  return payload;
}
