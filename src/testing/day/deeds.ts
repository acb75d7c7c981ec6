import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { firstValueFrom } from 'rxjs';
import { inDays } from '../../../dev/tenant/sample/company';
import type { State } from '../../../dev/tenant/sample/sample';
import type { Tenant } from '../../../dev/tenant/tenant';
import { EventService } from '../../app/base/basics/event.service';
import { MessageConfiguration } from '../../app/base/basics/message-configuration';
import { ApiMessageDbService } from '../../app/base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../app/base/queue/api-message-intake.service';

export const TODAY = inDays(0);
export const JOBS = [1004, 1005, 1007];
export const aJob = fc.constantFrom(...JOBS);
export const costCentreOf = (job: number) => job * 10 + 1;

/** Some of what a technician does all day. It does what the pages do, and remembers it. */
export interface Deeds {
  /** By name, with the values that a day picks at random. */
  readonly all: Record<string, { values: fc.Arbitrary<never[]>; run: (...values: never[]) => Promise<void> }>;
  /** What the office has planned for the day. */
  plan?(state: State, tenant: Tenant): void;
  /** What no queue does for the technician. */
  end?(): Promise<void>;
  /** Fails unless the back office and the phone agree about all of it, each thing once. */
  check(state: State): Promise<void>;
}

export const deed = <Values extends unknown[]>(
  values: { [K in keyof Values]: fc.Arbitrary<Values[K]> },
  run: (...values: Values) => Promise<void>,
) => ({ values: fc.tuple(...values), run }) as unknown as Deeds['all'][string];

/** What a page waits for; nothing once the session has expired, for the technician is at the login then. */
export const unlessLoggedOut = <T>(work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work, firstValueFrom(TestBed.inject(EventService).events.EVENT_LOGOUT).then(() => undefined)]);

/** Nobody can tell what comes between the question what is there and the answer to it. */
export const isAsking = (): boolean => TestBed.inject(ApiMessageDbService).inFlight.size > 0;

export const queue = (configuration: MessageConfiguration): Promise<void> =>
  TestBed.inject(ApiMessageIntakeService).updateAndProcessApiMessageConfs(configuration);
