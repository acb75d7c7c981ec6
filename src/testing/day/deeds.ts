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

/** One part of what a technician does all day. Its deeds do what the pages do, and remember what must come of it. */
export interface Deeds {
  /** The deeds by name, each with the values that are picked for it at random. */
  readonly all: Record<string, { values: fc.Arbitrary<never[]>; run: (...values: never[]) => Promise<void> }>;
  /** Prepares the tenant before the day begins, for example with planned work. */
  plan?(state: State, tenant: Tenant): void;
  /** What the technician still has to do at the end of the day, because no queue does it for him. */
  end?(): Promise<void>;
  /** Fails unless the back office and the phone both have all of this work, and each thing only once. */
  check(state: State): Promise<void>;
}

export const deed = <Values extends unknown[]>(
  values: { [K in keyof Values]: fc.Arbitrary<Values[K]> },
  run: (...values: Values) => Promise<void>,
) => ({ values: fc.tuple(...values), run }) as unknown as Deeds['all'][string];

/**
 * The result that a page waits for. Gives nothing if the session expires meanwhile, because the technician is then at
 * the login.
 */
export const unlessLoggedOut = <T>(work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work, firstValueFrom(TestBed.inject(EventService).events.EVENT_LOGOUT).then(() => undefined)]);

/**
 * Whether a message is being sent. The office changes nothing then, because nobody could tell whether the app had asked
 * for the server's data before or after the change.
 */
export const isAsking = (): boolean => TestBed.inject(ApiMessageDbService).inFlight.size > 0;

export const queue = (configuration: MessageConfiguration): Promise<void> =>
  TestBed.inject(ApiMessageIntakeService).updateAndProcessApiMessageConfs(configuration);
