import { Injectable } from '@angular/core';
import type { EntityType } from '../basics/entity-type';
import type { RequestOptions } from '../server/api.service';
import { ServerRecord } from '../store/server-record';
import type { ApiMessage } from './api-message';

/** `load` gives this if there is nothing left to tell the server. The message is then done without being sent. */
export const NOTHING_TO_SEND = Symbol('nothing to send');

/**
 * `load` fails with this if only the technician can decide whether to send the message. He reads the error's text on
 * "Data errors".
 */
export class UndecidedError extends Error {}

/** What an area does about the messages of its records. */
export interface MessageHandler {
  /** The error codes with which the server refuses for good. */
  readonly finalCodes?: readonly number[];
  /**
   * Runs before the message is sent, and fills in ids that were unknown when it was made. False if one is still
   * unknown.
   */
  complete?(message: ApiMessage): Promise<boolean>;
  /** Gives the body to send, if it isn't the stored one. Requests that are needed for it take the given options. */
  load?(message: ApiMessage, options: RequestOptions): Promise<unknown>;
  /**
   * Writes back what the server answered. It may run again after a restart, because the message stays queued until it
   * has ended.
   */
  succeeded?(message: ApiMessage, data: ServerRecord): Promise<unknown>;
  /** Runs when the server has refused the message for good, or the technician has discarded it. */
  refused?(message: ApiMessage): Promise<unknown>;
  /** Runs when the technician has discarded the message, before `refused`. */
  discarded?(message: ApiMessage): Promise<unknown>;
  /** Runs when the message is no longer queued. */
  removed?(message: ApiMessage): Promise<unknown>;
  /** Whether something failed that the area sends without the queue, such as a task. */
  hasFailed?(): Promise<boolean>;
}

/** Holds what the areas do about their messages. The queue itself knows no area. */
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
