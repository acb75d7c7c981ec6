import { Injectable, inject } from '@angular/core';
import { MessageConfiguration } from '../basics/message-configuration';
import { ApiMessageErrorService } from '../server/api-message-error.service';
import { CommonService } from '../server/common.service';
import { ServerRecord } from '../store/server-record';
import { ApiMessage } from './api-message';
import { ApiMessageDbService } from './api-message-db.service';
import { ApiMessageService } from './api-message.service';
import { MessageHandlersService } from './message-handlers.service';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

export interface ForegroundResult {
  success: boolean;
  /** Why the server didn't take a message. */
  message: string | null;
  /** The answer to the last message. */
  data: ServerRecord | null;
}

/** How long the technician waits for one answer, in milliseconds. */
const PATIENCE = 30_000;

/**
 * Sends job cards while the technician waits, because the next step needs the server's answer: an invoice, a new job.
 */
@Injectable({ providedIn: 'root' })
export class InvoiceApiMessageService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly commonService = inject(CommonService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly sender = inject(TimeSheetAPIMessageService);

  /** The messages that were queued last. */
  private apiMessages: ApiMessage[] = [];
  /** The server's answers to the messages that were queued last, even if the background loop has sent them. */
  private readonly answers = new Map<string, ServerRecord>();

  constructor() {
    inject(MessageHandlersService).register(['schedule', 'stock-material', 'assets'], {
      succeeded: async ({ id }, data) => {
        if (this.apiMessages.some(message => message.id === id)) this.answers.set(id, data);
      },
    });
  }

  /**
   * Queues the messages of a finish in their order. With `isAwaited`, the background loop leaves them alone until
   * `invoiceForegroundSyncing` has ended, or the app starts again.
   */
  async createMessages(changes: MessageConfiguration[], isAwaited = true): Promise<void> {
    this.answers.clear();
    this.apiMessages = await this.apiMessageService.makeMessages(changes);
    // Set before the messages are queued, because the background loop may send them at once.
    this.setAwaited(isAwaited);
    try {
      await this.apiMessageService.storeMessages(this.apiMessages);
    } catch (error) {
      this.setAwaited(false);
      throw error;
    }
  }

  /**
   * Sends the messages that were queued last, after earlier ones about the same card. After a refusal, or if an answer
   * takes too long, the rest is left to the background loop or to another call.
   */
  async invoiceForegroundSyncing(): Promise<ForegroundResult> {
    this.setAwaited(true);
    try {
      for (const { id, entityId } of this.apiMessages) {
        const ofCard = await this.apiMessageDbService.getIds({ filters: { entityId } });
        for (const earlier of ofCard.slice(0, ofCard.indexOf(id) + 1)) {
          const message = await Promise.race([this.sender.sendNow(earlier), this.endOfPatience()]);
          if (message) return { success: false, message, data: null };
        }
      }
      return { success: true, message: null, data: this.answers.get(this.apiMessages.at(-1)?.id ?? '') ?? null };
    } finally {
      this.setAwaited(false);
    }
  }

  private async endOfPatience(): Promise<string> {
    await this.commonService.sleep(PATIENCE);
    return this.errors.getReason({ status: 0 });
  }

  private setAwaited(isAwaited: boolean): void {
    this.sender.awaited = new Set(isAwaited ? this.apiMessages.map(({ id }) => id) : []);
  }
}
