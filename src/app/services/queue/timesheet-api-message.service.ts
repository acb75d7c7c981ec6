import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular';
import { Subscription, firstValueFrom, interval } from 'rxjs';
import { NetworkService } from '../device/network.service';
import { UNANSWERED } from '../server/api-failure.service';
import { ApiMessageErrorService } from '../server/api-message-error.service';
import { FormattedError } from '../server/api.service';
import { IdempotencyKeysDbService } from '../server/idempotency-keys-db.service';
import { UserService } from '../server/user.service';
import { failureText } from '../shell/failure-text';
import { LogService } from '../shell/log.service';
import { ServerRecord } from '../store/server-record';
import { ApiMessage } from './api-message';
import { ApiMessageAPIService } from './api-message-api.service';
import { ApiMessageDbService } from './api-message-db.service';
import { MessageHandler, MessageHandlersService } from './message-handlers.service';

const BATCH_SIZE = 4;
const MAX_ATTEMPTS = 2;
/** A pass that has lasted so many periods waits for a request that may never return. */
const MAX_PERIODS = 12;

/** Sends what the technician did, one message after another, while he works on. */
@Injectable({ providedIn: 'root' })
export class TimeSheetAPIMessageService {
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly handlers = inject(MessageHandlersService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly userService = inject(UserService);

  /** In milliseconds. */
  readonly delay = 6000;
  /** Pages show the sync-error icon. */
  isTimesheetSyncFailed = false;

  private isMessageAvailable = true;
  private isUnsubcribe = false;
  private timerSubscription?: Subscription;
  /** The pass under way. */
  private pass?: object;
  private messageLoopCounter = 0;
  private isWokenUp = false;
  private readonly inFlight = new Set<ApiMessage>();

  constructor() {
    const platform = inject(Platform);
    platform.pause.subscribe(() => this.setIsUnsubcribe(true));
    platform.resume.subscribe(() => this.runTimsheetDataService());
  }

  /** (Re)starts the send cycle. */
  runTimsheetDataService(): void {
    this.unSubscribeTimer();
    this.timerSubscription = interval(this.delay).subscribe(() => this.checkIsMessagesAvailable());
  }

  /** The timer stops once there is nothing left to send. */
  setIsUnsubcribe(isUnsubcribe: boolean): void {
    this.isUnsubcribe = isUnsubcribe;
  }

  unSubscribeTimer(): void {
    this.timerSubscription?.unsubscribe();
    this.isUnsubcribe = false;
  }

  appLogout(): void {
    this.unSubscribeTimer();
    void this.checkFailedMessages();
  }

  /** True wakes the queue up. */
  async setIsMessageAvailable(isMessageAvailable: boolean): Promise<void> {
    this.isMessageAvailable = isMessageAvailable;
    this.isWokenUp = isMessageAvailable;
    if (!this.pass) await this.checkIsMessagesAvailable();
  }

  /** What gave up or lacked something gets another chance. */
  async autoRetryFailedMessages(): Promise<void> {
    await this.apiMessageDbService.updateIgnoredAndWaitingInfoToPendingStatus();
    void this.setIsMessageAvailable(true);
  }

  /** Puts into what waits the ids that are known by now, before a logout empties the tables that know them. */
  async completeMessages(): Promise<void> {
    for (const message of await this.apiMessageDbService.get()) {
      await this.complete(message, this.handlers.of(message));
      await this.apiMessageDbService.updateRecordByUUID(message);
    }
  }

  async checkFailedMessages(): Promise<void> {
    this.isTimesheetSyncFailed =
      (await this.apiMessageDbService.checkFailedMessages()) || (await this.handlers.hasFailed());
  }

  async checkIsMessagesAvailable(): Promise<void> {
    if (this.pass && ++this.messageLoopCounter < MAX_PERIODS) return;
    const pass = (this.pass = {});
    this.messageLoopCounter = 0;
    try {
      if (!this.isMessageAvailable && this.isUnsubcribe) this.unSubscribeTimer();
      while (this.pass === pass && this.isMessageAvailable) {
        this.isWokenUp = false;
        await this.sendBatch(pass);
        if (!this.isWokenUp) break;
      }
    } catch (error) {
      this.logService.err('The messages could not be sent.', error);
    } finally {
      if (this.pass === pass) this.pass = undefined;
    }
  }

  private async sendBatch(pass: object): Promise<void> {
    if (!(await firstValueFrom(this.networkService.isOnline$)) || !(await this.userService.isLoggedIn())) return;
    const messages = await this.apiMessageDbService.getTimesheetPendingMessages(false, BATCH_SIZE + this.inFlight.size);
    if (!messages.length && !this.isWokenUp) this.isMessageAvailable = false;

    const isInFlight = (message: ApiMessage) =>
      [...this.inFlight].some(({ id, entityId }) => id === message.id || (!!entityId && entityId === message.entityId));
    for (const message of messages.filter(message => !isInFlight(message)).slice(0, BATCH_SIZE)) {
      this.inFlight.add(message);
      const goesOn = await this.processAPIMessage(message).finally(() => this.inFlight.delete(message));
      if (!goesOn || this.pass !== pass) break;
    }
    if (messages.length) await this.checkFailedMessages();
  }

  /** False where the following messages would fare no better. */
  private async processAPIMessage(message: ApiMessage): Promise<boolean> {
    const handlers = this.handlers.of(message);
    if (!(await this.complete(message, handlers))) {
      message.backgroundSyncStatusTS = 'waitingInfo';
      await this.apiMessageDbService.updateRecordByUUID(message);
      return true;
    }
    let body = message.body;
    try {
      for (const handler of handlers) body = (await handler.load?.(message)) ?? body;
    } catch (error) {
      await this.fail(message, handlers, { errorCode: 0, errorMessage: failureText(error) });
      return true;
    }
    // Whoever queues a change from here on knows by the key that this one may be on the server.
    await firstValueFrom(this.idempotencyKeys.getIdempotencyKey$(message.id));
    if (!(await this.apiMessageDbService.isQueued(message))) {
      this.idempotencyKeys.deleteIdempotencyKey$(message.id);
      return true;
    }
    const { id, entityType, apiType } = message;
    this.logService.log(`DATA SYNC sending ${apiType} ${entityType} ${id}`);
    const { success, response, error } = await this.apiMessageAPIService.sendMessage(message, body);
    if (success) {
      await this.succeed(message, handlers, response?.data);
      return true;
    }
    // It waits for the next login.
    if (this.errors.isExpiredSession(error)) return false;
    await this.fail(message, handlers, error!);
    return !UNANSWERED.includes(error!.status ?? 0);
  }

  private async complete(message: ApiMessage, handlers: MessageHandler[]): Promise<boolean> {
    try {
      for (const handler of handlers) if ((await handler.complete?.(message)) === false) return false;
      return true;
    } catch (error) {
      this.logService.err(`The ${message.entityType} message ${message.id} is not complete.`, error);
      return false;
    }
  }

  private async succeed(message: ApiMessage, handlers: MessageHandler[], data?: ServerRecord): Promise<void> {
    await this.tell(handlers, handler => handler.succeeded?.(message, data ?? {}));
    await this.remove(message);
    // Ids that it brought may be all that others lacked.
    await this.apiMessageDbService.updateWaitingInfoToPendingStatus();
  }

  private async fail(
    message: ApiMessage,
    handlers: MessageHandler[],
    error: Pick<FormattedError, 'errorCode' | 'errorMessage'> & { status?: number | null },
  ): Promise<void> {
    const isFinal = handlers.some(({ finalCodes }) => finalCodes?.includes(error.errorCode));
    // A lost connection says nothing about the message.
    if (!UNANSWERED.includes(error.status ?? -1)) {
      if (await this.apiMessageDbService.dropIfReplaced(message)) return;
      message.syncAttempts++;
    }
    message.setAsFailed();
    message.backgroundSyncStatusTS = isFinal || message.syncAttempts >= MAX_ATTEMPTS ? 'ignore' : 'failed';
    message.errorCode = error.errorCode;
    message.errMsg = this.errors.getErrorMessageString(error);
    await this.apiMessageDbService.updateRecordByUUID(message);
    if (isFinal) await this.tell(handlers, handler => handler.refused?.(message));
  }

  /** The technician gives up what the server has refused. */
  async discard(message: ApiMessage): Promise<void> {
    await this.tell(this.handlers.of(message), handler => handler.refused?.(message));
    await this.remove(message);
  }

  private async remove(message: ApiMessage): Promise<void> {
    await this.apiMessageDbService.deleteById(message.id);
    this.idempotencyKeys.deleteIdempotencyKey$(message.id);
    await this.tell(this.handlers.of(message), handler => handler.removed?.(message));
  }

  /** What an area fails to write back costs none of the others its part. */
  private async tell(
    handlers: MessageHandler[],
    event: (handler: MessageHandler) => Promise<unknown> | undefined,
  ): Promise<void> {
    for (const handler of handlers) {
      try {
        await event(handler);
      } catch (error) {
        this.logService.err('updateDbRecords()', error);
      }
    }
  }
}
