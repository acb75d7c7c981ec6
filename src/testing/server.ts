import { HttpTestingController, TestRequest, provideHttpClientTesting } from '@angular/common/http/testing';
import { Provider, importProvidersFrom } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, of } from 'rxjs';
import { LoadingService } from '../app/base/basics/loading.service';
import { DeviceKeyService } from '../app/base/device/device-key.service';
import { NetworkService } from '../app/base/device/network.service';
import { UserService } from '../app/base/server/user.service';
import { CoreModule } from '../app/core.module';
import { withSqlite } from './local-store';
import { withMessageKinds } from './message-kinds';

/**
 * Everything that a request passes between a service and the network. The user belongs to `https://demo.example.com`.
 */
export function withServer(): Provider[] {
  return [
    withSqlite(),
    importProvidersFrom(CoreModule),
    withMessageKinds(),
    provideHttpClientTesting(),
    {
      provide: DeviceKeyService,
      useValue: { encrypt: async (text: string) => btoa(text), decrypt: async (text: string) => atob(text) },
    },
    {
      provide: NetworkService,
      useValue: { isOnline$: of(true), ensureOnline: async () => true, showOfflineToast: vi.fn() },
    },
    {
      provide: UserService,
      useValue: {
        get: async () => ({ appVersion: '1.0.0', employeeId: 7 }),
        getEmployeeId: async () => 7,
        getBuildURL: () => 'demo.example.com',
        getCurrentModuleName: async () => 'SE',
        isLoggedIn: async () => true,
      },
    },
  ] as Provider[];
}

/** Shows no loading indicator. */
export const withoutLoader: Provider = {
  provide: LoadingService,
  useValue: {
    present: async () => {},
    updateContentOrPresent: async () => {},
    dismiss: async () => {},
    givenUp$: NEVER,
  },
};

/** Waits for the next request whose address ends with this text. */
export const nextRequest = (end: string): Promise<TestRequest> =>
  vi.waitFor(() => TestBed.inject(HttpTestingController).expectOne(({ url }) => url.endsWith(end)), { interval: 1 });

export const refuse = (request: TestRequest, status: number, body: object | null = null): void =>
  request.flush(body, { status, statusText: 'Refused' });

/**
 * Waits for the request by which the app finds out whether the server answers at all. The app sends it when a message
 * got no answer.
 */
export const nextQuestion = (): Promise<TestRequest> => nextRequest('/currentUser/?module=CM&appVersion=');
