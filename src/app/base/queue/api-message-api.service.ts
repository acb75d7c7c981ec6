import { Injectable, inject } from '@angular/core';
import { UNSETTLED } from '../server/api-failure.service';
import { ApiMessageErrorService } from '../server/api-message-error.service';
import { APIService, FormattedError, FullResponse, RequestOptions, SILENT } from '../server/api.service';
import { UserService } from '../server/user.service';
import { ServerRecord } from '../store/server-record';
import { ApiMessage } from './api-message';

/** The answer to a message, or why it has none. */
export interface SendResult {
  response?: FullResponse<ServerRecord>;
  error?: FormattedError;
}

/** Sends a message to the server. The services around it decide which one, and when. */
@Injectable({ providedIn: 'root' })
export class ApiMessageAPIService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);

  /** Never rejects: if the request fails, the result has its `error`. */
  async sendMessage(message: ApiMessage, body = message.body, options: RequestOptions = SILENT): Promise<SendResult> {
    const whole = { ...options, returnFullResponse: true } as const;
    const withId = { ...whole, apiMessageId: message.id };
    const url = message.buildFullURL();
    try {
      const response = message.isDeleteMessage()
        ? await this.api.delete<ServerRecord>(url, whole)
        : message.isPatchMessage()
          ? await this.api.patch<ServerRecord>(url, body, withId)
          : await this.api.post<ServerRecord>(url, body, withId);
      return { response };
    } catch (error) {
      return { error: error as FormattedError };
    }
  }

  /** Whether a message failed because nothing gets through just now: the server doesn't answer a small question either. */
  async isLineDown({ status }: Pick<FormattedError, 'status'>, options: RequestOptions = SILENT): Promise<boolean> {
    if (!isUnanswered(status)) return false;
    const question = `companies/0/currentUser/?module=CM&appVersion=${UserService.appVersion}`;
    try {
      await this.api.get(question, options);
      return false;
    } catch (error) {
      return isUnanswered((error as FormattedError).status) || this.errors.isExpiredSession(error);
    }
  }
}

/** Whether a request got no answer of its own. If the app itself has ended the request, there is no status at all. */
export const isUnanswered = (status: number | null) => UNSETTLED.includes(status ?? 0);

/**
 * How many times the queue tries a message by itself: once more than usual if the failure says nothing about the
 * message.
 */
export const maxAttempts = (status?: number | null) => (UNSETTLED.includes(status ?? -1) ? 3 : 2);

/**
 * Whether a message waits for its next try because the server didn't answer a question that comes before it. The last
 * try goes out without the answer, so that hours aren't held back for ever.
 */
export function mayTellLater(error: unknown, { syncAttempts }: ApiMessage): boolean {
  const { status = 500 } = error as Partial<FormattedError>;
  return (isUnanswered(status) || status! >= 500) && syncAttempts + 1 < maxAttempts(status ?? 0);
}
