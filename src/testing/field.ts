import { HttpErrorResponse } from '@angular/common/http';
import { importProvidersFrom } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { SqlitePlugin } from '../../dev/phone/sqlite';
import { SAM, SAMPLE_LOGIN } from '../../dev/tenant/sample/company';
import { Tenant, now } from '../../dev/tenant/tenant';
import { EventService } from '../app/base/basics/event.service';
import { LogService } from '../app/base/basics/log.service';
import { ToastService } from '../app/base/basics/toast.service';
import { DeviceKeyService } from '../app/base/device/device-key.service';
import { NetworkService } from '../app/base/device/network.service';
import { AuthService } from '../app/base/server/auth.service';
import { LastRefreshDateService } from '../app/base/server/last-refresh-date.service';
import { UserService } from '../app/base/server/user.service';
import { CoreModule } from '../app/core.module';
import { SetupDownloadService } from '../app/shell/download/setup-download.service';
import { LoginService } from '../app/shell/session/login.service';
import { withSqlite } from './local-store';
import { withoutLoader } from './server';
import { withTenant } from './tenant';

/**
 * What happens to a request on its way. A number from 400 on is the status of the answer, a lower one is an error code
 * of the server.
 */
export type Fate =
  'lost' | 'answer lost' | 'answer cut off' | 'login page' | 'slow' | 'answer slow' | 'booked, then failed' | number;

export type TokenKind = 'access' | 'refresh';

/** The phone's database, which outlives the app. */
class Database extends SqlitePlugin {
  private isMade = false;

  override createConnection(target: { database: string }): void {
    if (!this.isMade) super.createConnection(target);
    this.isMade = true;
  }
}

/**
 * A technician's phone, the back office, and the network between them. `TestBed` gives the services of the running app.
 */
export class Field {
  readonly tenant = new Tenant(SAMPLE_LOGIN.build);
  readonly isOnline$ = new BehaviorSubject(true);
  /** What happens to the next messages, in order. */
  fates: Fate[] = [];
  /** What happens to the next message at every attempt, until the office has solved the problem. */
  nextStuck?: Fate;
  /** The messages that get stuck, by their id, or by their address if they have none. */
  readonly stuck = new Map<string, Fate>();
  /** What happens to the next lists that the app downloads, in order. */
  listFates: (Fate | undefined)[] = [];
  /** Whether every list contains its first record twice. */
  repeatsRecords = false;
  /** How many of the next lists arrive only when `speedUp` is called. */
  slowLists = 0;
  isLoggedIn = false;
  /** Whether the phone is full, so that nothing can be written. */
  isFull = false;

  private readonly database = new Database();
  private slow: (() => void)[] = [];
  private readonly booked = new Set<string>();
  private life = { isOver: false };
  /** How often the app has called the database or the network so far. */
  private steps = 0;

  /** Starts the app. If one was running, it ends at once, whatever it was doing. */
  start(): void {
    this.life.isOver = true;
    const life = (this.life = { isOver: false });
    const inLife = <T>(work: () => T): T | Promise<never> => {
      this.steps++;
      return life.isOver ? new Promise<never>(() => {}) : work();
    };
    const database = new Proxy(this.database, {
      get:
        (plugin: object, method) =>
        (...values: unknown[]) =>
          inLife(() => {
            if (this.isFull && method === 'executeSet') throw new Error('database or disk is full');
            return Reflect.get(plugin, method).apply(plugin, values);
          }),
    });
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [
        withSqlite(database as SqlitePlugin),
        importProvidersFrom(CoreModule),
        withTenant(this.tenant, async ({ method, url, headers }, reachTenant) => {
          const { idempotencyKey: key, messageId = url } = JSON.parse(headers.get('X-Additional-Info') ?? '{}');
          const fate = this.isOnline$.value ? this.fateOf(method, url, messageId) : 'lost';
          const wait = () => new Promise<void>(resolve => this.slow.push(resolve));
          if (fate === 'slow') await wait();
          const isRefused = typeof fate === 'number' && !this.isBooked(key, fate);
          const answer = await inLife(() => {
            // The network itself answers with its login page, like that of a hotel.
            if (fate === 'login page') throw unreadable(url);
            return isRefused ? refusal(fate) : fate === 'lost' ? undefined : reachTenant();
          });
          if (key && answer && answer.status < 300) this.booked.add(key);
          if (fate === 'answer slow') await wait();
          if (this.repeatsRecords && method === 'GET' && answer) answer.body = repeatFirst(answer.body);
          return inLife(() => {
            if (fate === 'answer cut off') throw unreadable(url);
            return fate === 'answer lost' ? undefined : fate === 'booked, then failed' ? refusal(500) : answer;
          });
        }),
        { provide: ToastService, useValue: { presentToast: async () => {} } },
        { provide: LogService, useValue: { log: () => {}, err: () => {} } },
        withoutLoader,
        {
          provide: NetworkService,
          useValue: {
            isOnline$: this.isOnline$,
            showOfflineToast: () => {},
            ensureOnline: async () => this.isOnline$.value,
          },
        },
        {
          provide: DeviceKeyService,
          useValue: { encrypt: async (text: string) => btoa(text), decrypt: async (text: string) => atob(text) },
        },
      ],
    });
    TestBed.inject(EventService).events.EVENT_LOGOUT.subscribe(async () => {
      this.isLoggedIn = false;
      await TestBed.inject(LoginService).clearData(true);
    });
  }

  async logIn(): Promise<void> {
    const { build, username, password } = SAMPLE_LOGIN;
    const userService = TestBed.inject(UserService);
    await userService.endSession();
    const { loginDetails } = userService.create();
    Object.assign(loginDetails.login, { buildIdentifier: build, username });
    await userService.update({ loginDetails, appVersion: '1', employeeId: SAM, currentModule: 'TS' });
    const authService = TestBed.inject(AuthService);
    await firstValueFrom(authService.authWithUsernameAndPassword$(username, password, `https://${build}.localhost`));
    await TestBed.inject(LastRefreshDateService).setTimesheetRefreshDate();
    await TestBed.inject(SetupDownloadService).update({ isTimesheetDownloaded: true });
    this.isLoggedIn = true;
  }

  /** Makes all tokens that were issued so far invalid. */
  expire(kinds: TokenKind[]): void {
    this.tenant.state.settings.revoked = kinds;
    this.tenant.resetAt = now();
  }

  /** Lets everything that was slow arrive. */
  speedUp(): void {
    for (const arrive of this.slow.splice(0)) arrive();
  }

  /** Waits until the app has nothing to do, except to wait for slow answers. */
  async rest(): Promise<void> {
    for (let steps = -1; steps !== this.steps;) {
      steps = this.steps;
      await new Promise(resolve => setImmediate(resolve));
    }
  }

  isStuck(messageId: string, url: string): boolean {
    return this.stuck.has(messageId) || [...this.stuck.keys()].some(address => address.endsWith(url));
  }

  /** Whether the server took the message at an earlier try. It is no longer refused then, but may still fail. */
  private isBooked(key: string, fate: number): boolean {
    return fate < 400 && this.booked.has(key);
  }

  private fateOf(method: string, url: string, messageId: string): Fate | undefined {
    if (method === 'GET') return this.slowLists-- > 0 ? 'answer slow' : this.listFates.shift();
    if (url.endsWith('/oauth2/token')) return undefined;
    if (this.nextStuck && !this.stuck.has(messageId)) {
      this.stuck.set(messageId, this.nextStuck);
      this.nextStuck = undefined;
    }
    return this.stuck.get(messageId) ?? this.fates.shift();
  }
}

const refusal = (code: number) =>
  code < 400 ? { status: 422, body: { errors: [{ code, message: 'Refused' }] } } : { status: code, body: '' };

const unreadable = (url: string) => new HttpErrorResponse({ url, status: 200, error: new SyntaxError('no JSON') });

function repeatFirst(body: unknown): unknown {
  if (Array.isArray(body)) return [...body, ...body.slice(0, 1)];
  if (!body || typeof body !== 'object') return body;
  return Object.fromEntries(
    Object.entries(body).map(([name, value]) => [name, Array.isArray(value) ? repeatFirst(value) : value]),
  );
}
