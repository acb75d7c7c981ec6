interface Try<Request> {
  messageId: string;
  requests: Request[];
}

/**
 * Requests whose answer got lost, so that the server may have done what they ask for. Sent again, the same thing has the
 * key of its first try, and the server makes no second one.
 */
export class Unanswered<Request extends object = object> {
  private readonly tries = new Map<string, Try<Request>>();

  /**
   * A `thing` may be changed between two tries. `earlier` are the requests that got no answer: the server may have made it
   * as one of them says, and answers as it did then. Whoever sends it has to tell the server what differs since.
   */
  async send<Answer>(
    request: Request,
    send: (messageId: string, earlier: Request[]) => Promise<Answer>,
    thing = JSON.stringify(request),
  ): Promise<Answer> {
    const { messageId, requests: earlier } = this.tries.get(thing) ?? { messageId: crypto.randomUUID(), requests: [] };
    this.tries.set(thing, { messageId, requests: [...earlier, structuredClone(request)] });
    const answer = await send(messageId, earlier);
    this.tries.delete(thing);
    return answer;
  }

  /** For what has turned up since: whoever sends the same once more wants another one. */
  forget(hasTurnedUp: (request: Request) => boolean): void {
    for (const [thing, { requests }] of this.tries) if (requests.some(hasTurnedUp)) this.tries.delete(thing);
  }
}

/** Whether the server may have made it otherwise than it is wanted now. */
export const isChangedSince = (earlier: object[], request: object): boolean =>
  earlier.some(one => JSON.stringify(one) !== JSON.stringify(request));
