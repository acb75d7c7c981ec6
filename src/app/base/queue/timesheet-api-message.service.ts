import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { Subject, Subscription, catchError, firstValueFrom, interval, timer } from 'rxjs';
import { failureText } from '../basics/failure-text';
import { LoadingService } from '../basics/loading.service';
import { LogService } from '../basics/log.service';
import { NetworkService } from '../device/network.service';
import { UNSETTLED } from '../server/api-failure.service';
import { ApiMessageErrorService } from '../server/api-message-error.service';
import { FormattedError, RequestOptions, SILENT } from '../server/api.service';
import { IdempotencyKeysDbService } from '../server/idempotency-keys-db.service';
import { UserService } from '../server/user.service';
import { ServerRecord } from '../store/server-record';
import { ApiMessage } from './api-message';
import { ApiMessageAPIService, SendResult, maxAttempts } from './api-message-api.service';
import { ApiMessageDbService } from './api-message-db.service';
import { MessageHandler, MessageHandlersService, NOTHING_TO_SEND, UndecidedError } from './message-handlers.service';

const BATCH_SIZE = 4;
/**
 * After so many periods of the timer, a pass counts as stuck in a request that may never return, and another one
 * begins.
 */
const MAX_PERIODS = 12;
/** How long the technician still waits after he has given up a message, in milliseconds. */
const END_OF_WAIT = 500;

interface Attempt {
  /** Whether other messages can be sent now. False without a connection or a login. */
  answer: Promise<boolean>;
  /** Fails when the technician gives up waiting for this message. */
  givenUp: Subject<never>;
}

/** Sends what the technician did, one message after another, while he works on. */
@Injectable({ providedIn: 'root' })
export class TimeSheetAPIMessageService {
  private readonly apiMessageAPIService = inject(ApiMessageAPIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly handlers = inject(MessageHandlersService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly userService = inject(UserService);

  /** The period of the timer that looks for messages to send, in milliseconds. */
  readonly delay = 6000;
  /** Whether pages show the sync-error icon. */
  isTimesheetSyncFailed = false;
  /** Ids of messages that the technician waits for. The loop leaves them to `sendNow`, which gives him the answer. */
  awaited: ReadonlySet<string> = new Set();

  /** Whether a pass may find anything to send. */
  private isMessageAvailable = true;
  private isUnsubcribe = false;
  private timerSubscription?: Subscription;
  /** The pass under way. */
  private pass?: object;
  /** How many periods of the timer the pass has lasted. */
  private messageLoopCounter = 0;
  /** Whether something may have been queued since the last batch began. */
  private isWokenUp = false;
  /** Ids of messages that got no answer while the server answered others. They may take long again, and go last. */
  private readonly unanswered = new Set<string>();
  /** The attempts that are under way, by the id of their message. */
  private readonly attempts = new Map<string, Attempt>();
  private lastSettled: Promise<unknown> = Promise.resolve();

  constructor() {
    const platform = inject(Platform);
    platform.pause.subscribe(() => this.setIsUnsubcribe(true));
    platform.resume.subscribe(() => {
      this.runTimsheetDataService();
      // Sales and Stock need this call. In Service and Timesheet, the agenda also retries failed messages when it
      // refreshes.
      void this.autoRetryFailedMessages();
    });
  }

  /** (Re)starts the send cycle. */
  runTimsheetDataService(): void {
    this.unSubscribeTimer();
    this.timerSubscription = interval(this.delay).subscribe(() => this.checkIsMessagesAvailable());
  }

  /** With true, the timer stops once there is nothing left to send. */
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

  /** Notes whether there may be messages to send. If there are, the queue looks for them at once. */
  async setIsMessageAvailable(isMessageAvailable: boolean): Promise<void> {
    this.isMessageAvailable = isMessageAvailable;
    this.isWokenUp = isMessageAvailable;
    if (!this.pass) await this.checkIsMessagesAvailable();
  }

  /** Gives another chance to messages that were given up or that lacked an id. */
  async autoRetryFailedMessages(): Promise<void> {
    await this.apiMessageDbService.updateIgnoredAndWaitingInfoToPendingStatus();
    void this.setIsMessageAvailable(true);
  }

  /**
   * Sends a message while the technician waits for it, even one that was given up before. Gives the reason if the
   * server didn't take it, and otherwise an empty text.
   */
  async sendNow(id: string): Promise<string> {
    const message = await this.apiMessageDbService.getById(id);
    if (!message) return '';
    // If the loop is already sending the message, the technician waits for that answer.
    const { answer, givenUp } = this.attempts.get(id) ?? this.processAPIMessage(message);
    const wait = this.loadingService.givenUp$.subscribe({ error: failure => givenUp.error(failure) });
    // A request that the technician gives up ends at once. If its answer is being written back, he waits `END_OF_WAIT`
    // at most.
    const isGivenUp = firstValueFrom(givenUp.pipe(catchError(() => timer(END_OF_WAIT))));
    const isAnswered = await Promise.race([answer, isGivenUp.then(() => false)]);
    wait.unsubscribe();
    void this.checkFailedMessages();
    const refused = await this.apiMessageDbService.getById(id);
    if (!refused) return '';
    return isAnswered ? refused.errMsg || this.errors.getDefaultMessage() : this.errors.getReason({ status: 0 });
  }

  /** Discards a message that the technician gives up, and the later ones that would only have undone it. */
  async discard(message: ApiMessage): Promise<void> {
    await this.inTurn(async () => {
      // Nothing is left to discard if the server has accepted the message while the technician was deciding.
      const queued = await this.apiMessageDbService.getSince(message);
      for (const one of queued.filter(one => one.id === message.id || one.undoes(message))) {
        await this.tell(this.handlers.of(one), handler => handler.discarded?.(one));
        await this.tell(this.handlers.of(one), handler => handler.refused?.(one));
        await this.apiMessageDbService.deleteById(one.id);
        await this.forget(one);
      }
    });
    // The message may have held back others, which can be sent now.
    void this.setIsMessageAvailable(true);
  }

  /**
   * Fills in ids that waiting messages still lack, as far as they are known. Called before a logout, which empties the
   * tables that have these ids.
   */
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
    const last = new Set(this.unanswered);
    let free = await this.sendUnsent(pass, BATCH_SIZE, id => !last.has(id));
    if (last.size && !this.isWokenUp) free = await this.sendUnsent(pass, free, id => last.has(id));
    if (free < BATCH_SIZE) await this.checkFailedMessages();
    else if (!this.apiMessageDbService.inFlight.size && !this.awaited.size && !this.isWokenUp)
      this.isMessageAvailable = false;
  }

  /** Gives how many more may go out in this batch. */
  private async sendUnsent(pass: object, free: number, isMeant: (id: string) => boolean): Promise<number> {
    const { inFlight } = this.apiMessageDbService;
    // Messages that stay queued hold back later changes of the same record.
    const unsent: ApiMessage[] = [];
    for (const id of await this.apiMessageDbService.getUnsentIds()) {
      if (!free || this.pass !== pass) break;
      // Each message is read just before its turn, because the ones sent before it may have changed it.
      const message = await this.apiMessageDbService.getById(id);
      if (!message) continue;
      const isHeldBack = () => unsent.some(earlier => message.follows(earlier));
      const isFree = !inFlight.has(id) && !this.awaited.has(id);
      if (isMeant(id) && message.isPending() && isFree && !isHeldBack())
        free = (await this.processAPIMessage(message).answer) ? free - 1 : 0;
      if (message.status !== 'successful') unsent.push(message);
    }
    return free;
  }

  private processAPIMessage(message: ApiMessage): Attempt {
    const { inFlight } = this.apiMessageDbService;
    inFlight.add(message.id);
    const givenUp = new Subject<never>();
    const answer = this.send(message, { ...SILENT, givenUp$: givenUp })
      .catch(error => {
        this.logService.err(`The message ${message.id} could not be processed.`, error);
        return true;
      })
      .finally(() => {
        inFlight.delete(message.id);
        this.attempts.delete(message.id);
      });
    const attempt = { answer, givenUp };
    this.attempts.set(message.id, attempt);
    return attempt;
  }

  private async send(message: ApiMessage, options: RequestOptions): Promise<boolean> {
    const handlers = this.handlers.of(message);
    if (!(await this.complete(message, handlers))) {
      message.backgroundSyncStatusTS = 'waitingInfo';
      await this.apiMessageDbService.updateRecordByUUID(message);
      return true;
    }
    let body = message.body;
    try {
      for (const handler of handlers) body = (await handler.load?.(message, options)) ?? body;
    } catch (error) {
      const errorMessage = failureText(error);
      if (error instanceof UndecidedError) {
        Object.assign(message, { backgroundSyncStatusTS: 'archive', errMsg: errorMessage });
        await this.apiMessageDbService.prepare(message);
        return true;
      }
      // Only a request fails with a status. Any other failure, such as a file that can't be read, isn't caused by the
      // connection.
      if (!(error instanceof Object && 'status' in error)) {
        await this.fail(message, handlers, { errorCode: 0, errorMessage });
        return true;
      }
      const { status, errorCode = 0 } = error as Partial<FormattedError>;
      const failure = { status: status ?? null, type: null, errorCode, errorMessage, message: errorMessage };
      return this.end(message, handlers, { error: failure }, options);
    }
    // The message may be gone by now: a newer change has replaced it, or the technician has discarded it.
    if (!(await this.apiMessageDbService.prepare(message))) return true;
    if (body === NOTHING_TO_SEND) return this.end(message, handlers, {}, options);
    // Somebody else may be logging in by now, and this message must not go out in his name.
    if (!(await this.userService.isLoggedIn())) return false;
    const { id, entityType, apiType } = message;
    this.logService.log(`DATA SYNC sending ${apiType} ${entityType} ${id}`);
    return this.end(message, handlers, await this.apiMessageAPIService.sendMessage(message, body, options), options);
  }

  private async end(
    message: ApiMessage,
    handlers: MessageHandler[],
    result: SendResult,
    options: RequestOptions,
  ): Promise<boolean> {
    const isLineDown = !!result.error && (await this.apiMessageAPIService.isLineDown(result.error, options));
    return this.inTurn(() => this.settle(message, handlers, result, isLineDown));
  }

  private async settle(
    message: ApiMessage,
    handlers: MessageHandler[],
    { response, error }: SendResult,
    isLineDown: boolean,
  ): Promise<boolean> {
    // A record that is to be deleted may already be gone, because of an attempt whose answer got lost.
    if (!error || (message.isDeleteMessage() && error.status === 404)) {
      await this.succeed(message, handlers, response?.data);
      return true;
    }
    // The message waits for the next login or for a signal. This counts as no attempt, because the message isn't to
    // blame.
    if (this.errors.isExpiredSession(error) || isLineDown) return false;
    await this.fail(message, handlers, error);
    return true;
  }

  /**
   * Deals with one answer after another. An area may look for what else is queued: if two messages left the queue at
   * the same time, each would take the other for one that still waits.
   */
  private inTurn<T>(work: () => Promise<T>): Promise<T> {
    const result = this.lastSettled.then(work);
    this.lastSettled = result.catch(() => undefined);
    return result;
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
    message.setAsSuccessful();
    await this.tell(handlers, handler => handler.succeeded?.(message, data ?? {}));
    await this.apiMessageDbService.removeAccepted(message);
    await this.forget(message);
    // The answer may have brought the ids that other messages wait for.
    await this.apiMessageDbService.updateWaitingInfoToPendingStatus();
  }

  private async fail(
    message: ApiMessage,
    handlers: MessageHandler[],
    error: Pick<FormattedError, 'errorCode' | 'errorMessage'> & { status?: number | null },
  ): Promise<void> {
    const isFinal = handlers.some(({ finalCodes }) => finalCodes?.includes(error.errorCode));
    const isUnanswered = UNSETTLED.includes(error.status ?? -1);
    const isRefused = !!error.status && !isUnanswered;
    if (isRefused && (await this.apiMessageDbService.dropIfReplaced(message))) return;
    message.syncAttempts++;
    message.isRefused = isRefused;
    if (isUnanswered) this.unanswered.add(message.id);
    message.setAsFailed();
    const hasGivenUp = message.syncAttempts >= maxAttempts(error.status);
    message.backgroundSyncStatusTS = isFinal || hasGivenUp ? 'ignore' : 'failed';
    message.errorCode = error.errorCode;
    message.errMsg = this.errors.getAPIErrorCode(error.errorCode)?.message ?? this.errors.getErrorMessageString(error);
    await this.apiMessageDbService.updateRecordByUUID(message);
    if (isFinal) await this.tell(handlers, handler => handler.refused?.(message));
  }

  private async forget(message: ApiMessage): Promise<void> {
    this.idempotencyKeys.deleteIdempotencyKey$(message.id);
    this.unanswered.delete(message.id);
    await this.tell(this.handlers.of(message), handler => handler.removed?.(message));
  }

  /** Tells all handlers. If one of them fails, the others are told all the same. */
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
