import { inject } from '@angular/core';
import { IdempotencyKeysDbService } from './idempotency-keys-db.service';
import { UserService } from './user.service';

/**
 * Requests whose answer got lost, so that the server may have done what they ask for. Sent again, the same thing has the
 * key of its first try, and the server makes no second one. That outlives the end of the app.
 */
export class Unanswered<Request extends object = object> {
  private readonly keys = inject(IdempotencyKeysDbService);
  private readonly userService = inject(UserService);

  /** `kind` keeps its things apart from those of others. */
  constructor(private readonly kind: string) {}

  /**
   * A `thing` may be changed between two tries. `earlier` are the requests that got no answer: the server may have made it
   * as one of them says, and answers as it did then. Whoever sends it has to tell the server what differs since.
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

/** `send` throws it where the office has deleted what an earlier try has made, or somebody uses it: another one is made. */
export const GONE = Symbol('gone');

/** Whether the server may have made it otherwise than it is wanted now. */
export const isChangedSince = (earlier: object[], request: object): boolean =>
  earlier.some(one => JSON.stringify(one) !== JSON.stringify(request));
