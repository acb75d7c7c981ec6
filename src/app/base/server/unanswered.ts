import { inject } from '@angular/core';
import { IdempotencyKeysDbService } from './idempotency-keys-db.service';
import { UserService } from './user.service';

/**
 * Sends requests that the server must not carry out twice, even if an answer gets lost or the app ends in between. A
 * second try has the key of the first, by which the server recognises it.
 */
export class Unanswered<Request extends object = object> {
  private readonly keys = inject(IdempotencyKeysDbService);
  private readonly userService = inject(UserService);

  /** `kind` separates these requests from those of other services. */
  constructor(private readonly kind: string) {}

  /**
   * `thing` identifies what the request makes, even if the request is changed between two tries. `earlier` are the
   * requests for the same thing that got no answer. If one of them had arrived, the server answers as it did then, and
   * `send` has to tell it what has changed since.
   */
  async send<Answer>(
    request: Request,
    send: (messageId: string, earlier: Request[]) => Promise<Answer>,
    thing = JSON.stringify(request),
  ): Promise<Answer> {
    const asked = structuredClone(request);
    const owner = (await this.userService.get())?.dataOwner;
    const { id, earlier } = await this.keys.begin([owner, this.kind, thing].join(' '), asked);
    try {
      const answer = await send(id, earlier);
      this.keys.end(id);
      return answer;
    } catch (error) {
      if (error !== GONE) throw error;
      this.keys.end(id);
      return this.send(request, send, thing);
    }
  }
}

/**
 * `send` throws this if the office has deleted what an earlier try made, or if that is already in use. Another one is
 * then made.
 */
export const GONE = Symbol('gone');

/** Whether an earlier try asked for something else than the current request, so that the server may have made that. */
export const isChangedSince = (earlier: object[], request: object): boolean =>
  earlier.some(one => JSON.stringify(one) !== JSON.stringify(request));
