import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter, firstValueFrom } from 'rxjs';
import { EventService } from '../basics/event.service';
import { LogService } from '../basics/log.service';
import { MessageConfiguration } from '../basics/message-configuration';
import { ToastOptions, ToastService } from '../basics/toast.service';
import { translatable } from '../basics/translatable';
import { ApiMessageService } from './api-message.service';

export const NOT_SAVED = translatable('Your changes could not be saved on this device. Please check its free space.');

/** Queues the changes that pages publish. */
@Injectable({ providedIn: 'root' })
export class ApiMessageIntakeService {
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private waiting = 0;

  /**
   * Queues the changes before it stores them, so that none is stored and never sent. Tells the technician if that
   * fails. What was queued is sent all the same, so a second try must use the same records.
   */
  async save(
    configurations: MessageConfiguration | MessageConfiguration[],
    store: () => Promise<unknown>,
    failure = NOT_SAVED,
  ): Promise<boolean> {
    try {
      await this.updateAndProcessApiMessageConfs(configurations);
      await store();
      return true;
    } catch (error) {
      this.logService.err('A change could not be saved', error);
      void this.toastService.presentToast(this.translate.instant(failure), ToastOptions.untilClosed('bottom'));
      return false;
    }
  }

  /**
   * Queues changes, and fails if one of them can't be queued. For callers that tell the technician themselves whether a
   * change is saved.
   */
  async updateAndProcessApiMessageConfs(configurations: MessageConfiguration | MessageConfiguration[]): Promise<void> {
    const { length } = [configurations].flat();
    this.count(length);
    // A page may publish a record and then change it in the same step: the message is made after that.
    await Promise.resolve();
    try {
      await this.apiMessageService.createMessage(configurations);
    } finally {
      this.count(-length);
    }
  }

  /** Resolves once everything that was published is queued, including what the caller publishes in the same step. */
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
