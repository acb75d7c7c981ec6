import { InjectionToken } from '@angular/core';
import { EntityType } from '../basics/entity-type';
import { MessageConfiguration } from '../basics/message-configuration';
import { ServerRecord } from '../store/server-record';
import { ApiMessage } from './api-message';

export type MessageClass = new (stored?: ServerRecord | null, configuration?: MessageConfiguration) => ApiMessage;

/** The kinds of messages that the areas have. */
export interface MessageKinds {
  /** Loads the code of all kinds. This must have ended before the first message is made or read. */
  load(): Promise<void>;
  messageClassOf(type: string, method: string): MessageClass | undefined;
  entityTypeOf(record: object): EntityType | undefined;
}

export const MESSAGE_KINDS = new InjectionToken<MessageKinds>('the kinds of messages');
