/** Requests whose answer got lost, so that the server may have done what they ask for. */
export class Unanswered<Request extends object = object> {
  private readonly tries = new Map<string, { request: Request; messageId: string }>();

  /** Sent again unchanged, a request has the id of its first try, and the server does nothing twice. */
  async send<Answer>(request: Request, send: (messageId: string) => Promise<Answer>): Promise<Answer> {
    const text = JSON.stringify(request);
    const messageId = this.tries.get(text)?.messageId ?? crypto.randomUUID();
    this.tries.set(text, { request, messageId });
    const answer = await send(messageId);
    this.tries.delete(text);
    return answer;
  }

  /** For what has turned up since: whoever sends the same once more wants another one. */
  forget(hasTurnedUp: (request: Request) => boolean): void {
    for (const [text, { request }] of this.tries) if (hasTurnedUp(request)) this.tries.delete(text);
  }
}
