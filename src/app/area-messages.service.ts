import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import { Once } from './base/basics/once';
import { MessageKinds } from './base/queue/message-kinds';

/**
 * The message classes and handlers of all areas. They load at first use, so that the start needs none of their code.
 */
@Injectable({ providedIn: 'root' })
export class AreaMessagesService implements MessageKinds {
  private readonly injector = inject(EnvironmentInjector);

  private readonly once = new Once();
  private classes?: typeof import('./message-classes');

  async load(): Promise<void> {
    if (!this.classes) await this.once.take('load', () => this.loadAreas());
  }

  messageClassOf: MessageKinds['messageClassOf'] = (...of) => this.classes!.messageClassOf(...of);
  entityTypeOf: MessageKinds['entityTypeOf'] = record => this.classes!.entityTypeOf(record);

  private async loadAreas(): Promise<void> {
    const [classes, { registerMessageHandlers }] = await Promise.all([
      import('./message-classes'),
      import('./message-handlers'),
    ]);
    runInInjectionContext(this.injector, registerMessageHandlers);
    this.classes = classes;
  }
}
