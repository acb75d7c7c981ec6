import { Provider } from '@angular/core';
import { MESSAGE_KINDS } from '../app/base/queue/message-kinds';
import { entityTypeOf, messageClassOf } from '../app/message-classes';

/** As some moments after the start of the app. */
export const withMessageKinds = (): Provider => ({
  provide: MESSAGE_KINDS,
  useValue: { messageClassOf, entityTypeOf, load: async () => {} },
});
