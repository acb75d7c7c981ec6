import { Injectable } from '@angular/core';
import type { EntityType } from '../basics/entity-type';
import type { RequestOptions } from '../server/api.service';
import { ServerRecord } from '../store/server-record';
import type { ApiMessage } from './api-message';

/** What `load` gives where the server has all of it already: the message is done without being sent. */
export const NOTHING_TO_SEND = Symbol('nothing to send');

/** What `load` fails with where a message may go out only at the technician's word. He reads its text on "Data errors". */
export class UndecidedError extends Error {}

/** What an area does about the messages of its records. */
export interface MessageHandler {
  /** The error codes with which the server refuses for good. */
  readonly finalCodes?: readonly number[];
  /** Before the message is sent: puts in the ids that it lacked when it was made. False while one isn't known yet. */
  complete?(message: ApiMessage): Promise<boolean>;
  /** The body that travels, where it holds more than is stored. Its own requests take the options. */
  load?(message: ApiMessage, options: RequestOptions): Promise<unknown>;
  /** Writes back what the server answered. It may run again: the message is queued until this has ended. */
  succeeded?(message: ApiMessage, data: ServerRecord): Promise<unknown>;
  /** The server has refused it for good, or the technician has discarded it. */
  refused?(message: ApiMessage): Promise<unknown>;
  /** The technician has given it up. Called before `refused`. */
  discarded?(message: ApiMessage): Promise<unknown>;
  /** It is no longer queued. */
  removed?(message: ApiMessage): Promise<unknown>;
  /** Whether something that goes its own way to the server could not be sent. */
  hasFailed?(): Promise<boolean>;
}

/** Where the areas say what becomes of their messages; the queue itself knows none of them. */
@Injectable({ providedIn: 'root' })
export class MessageHandlersService {
  private readonly handlers: { types: readonly EntityType[]; handler: MessageHandler }[] = [];

  register(types: readonly EntityType[], handler: MessageHandler): void {
    this.handlers.push({ types, handler });
  }

  of({ entityType }: ApiMessage): MessageHandler[] {
    return this.handlers.filter(({ types }) => types.some(type => type === entityType)).map(({ handler }) => handler);
  }

  async hasFailed(): Promise<boolean> {
    for (const { handler } of this.handlers) if (await handler.hasFailed?.()) return true;
    return false;
  }
}
