import { Provider } from '@angular/core';
import { MESSAGE_KINDS } from '../app/base/queue/message-kinds';
import { entityTypeOf, messageClassOf } from '../app/message-classes';

/** The kinds of messages, loaded already. In the app, they load a few moments after the start. */
export const withMessageKinds = (): Provider => ({
  provide: MESSAGE_KINDS,
  useValue: { messageClassOf, entityTypeOf, load: async () => {} },
});
