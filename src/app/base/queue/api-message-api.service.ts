import { Injectable, inject } from '@angular/core';
import { APIService, FormattedError, FullResponse } from '../server/api.service';
import { ServerRecord } from '../store/server-record';
import { ApiMessage } from './api-message';

/** The answer to a message, or why it has none. */
export interface SendResult {
  response?: FullResponse<ServerRecord>;
  error?: FormattedError;
}

@Injectable({ providedIn: 'root' })
export class ApiMessageAPIService {
  private readonly api = inject(APIService);

  /** Never rejects. */
  async sendMessage(message: ApiMessage, body = message.body): Promise<SendResult> {
    const options = { returnFullResponse: true, throwFullError: true, skipOfflineAlert: true } as const;
    const withId = { ...options, apiMessageId: message.id };
    const url = message.buildFullURL();
    try {
      const response = message.isDeleteMessage()
        ? await this.api.delete<ServerRecord>(url, options)
        : message.isPatchMessage()
          ? await this.api.patch<ServerRecord>(url, body, withId)
          : await this.api.post<ServerRecord>(url, body, withId);
      return { response };
    } catch (error) {
      return { error: error as FormattedError };
    }
  }
}
