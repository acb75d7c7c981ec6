import { Injectable, inject } from '@angular/core';
import { filter, firstValueFrom } from 'rxjs';
import { EventService } from '../basics/event.service';
import { MessageConfiguration } from '../basics/message-configuration';
import { ApiMessageService } from './api-message.service';

/** Queues the changes that pages publish. */
@Injectable({ providedIn: 'root' })
export class ApiMessageIntakeService {
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly eventService = inject(EventService);

  private waiting = 0;

  /** Fails when a change could not be queued: whoever tells the technician that it is saved calls this itself. */
  async updateAndProcessApiMessageConfs(configurations: MessageConfiguration | MessageConfiguration[]): Promise<void> {
    const { length } = [configurations].flat();
    this.count(length);
    // A page publishes in the middle of its work, and the message shall say how that ended.
    await Promise.resolve();
    try {
      await this.apiMessageService.createMessage(configurations);
    } finally {
      this.count(-length);
    }
  }

  /** Once everything that was published is queued, also what follows in the same step of the caller. */
  async allQueued(): Promise<void> {
    await Promise.resolve();
    const { MESSAGES_COUNTER } = this.eventService.events;
    if (this.waiting) await firstValueFrom(MESSAGES_COUNTER.pipe(filter(count => !count)));
  }

  private count(added: number): void {
    this.waiting += added;
    this.eventService.publish('MESSAGES_COUNTER', this.waiting);
  }
}
