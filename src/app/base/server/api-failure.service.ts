import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ErrorService } from '../basics/error.service';
import { EventService } from '../basics/event.service';
import { LogService } from '../basics/log.service';
import { ApiMessageErrorService, UNANSWERED, UNREACHABLE } from './api-message-error.service';
import { isTimeout } from './lost-connection.interceptor';

/** What a request fails with if it has the option `throwFullError`. Otherwise it fails with the message alone. */
export interface FormattedError {
  status: number | null;
  type: number | null;
  errorCode: number;
  errorMessage: string;
  message: string;
  /** Why the server refuses, in its own words. */
  said?: string;
  /** The part of the work that was refused. */
  about?: string;
}

/** A refusal by the server, a lost connection or whatever else ended a request. */
interface Failure {
  status?: number;
  type?: number;
  code?: number;
  message?: string;
  /** The body of the server's answer. */
  error?: {
    error?: string;
    error_description?: string;
    errors?: ServerError[];
    _metadata?: { description?: string };
  } | null;
}

/**
 * The statuses that say nothing about the request itself: no connection, an expired token, a timeout, too many
 * requests, a gateway.
 */
export const UNSETTLED = [0, 401, 408, 429, 502, 503, 504];

/**
 * The failure of a request whose user has logged out meanwhile. Callers treat it like an expired session, and show no
 * message.
 */
export const LOGGED_OUT: Failure = {};

interface ServerError {
  code?: number;
  message?: string;
}

interface Answer {
  errorCode: number;
  errorMessage: string | ServerError[];
}

const REFUSED_REFRESH: Failure = {
  status: 400,
  error: { error: 'invalid_grant', error_description: 'Invalid refresh token' },
};
const SESSION_EXPIRED = 'invalid_grant_invalid_refresh_token';

/** Turns every failed request into one text for the user, and an expired session into a logout. */
@Injectable({ providedIn: 'root' })
export class ApiFailureService {
  private readonly errorService = inject(ErrorService);
  private readonly eventService = inject(EventService);
  private readonly apiMessageErrorService = inject(ApiMessageErrorService);
  private readonly logService = inject(LogService);
  private readonly translate = inject(TranslateService);

  handleError(error: Failure, fullError = false): FormattedError | string {
    const failure = error.message === this.errorService.errors.NoRefreshToken.code ? REFUSED_REFRESH : error;
    const { status = null, type = null } = failure;
    const answer = this.readAnswer(failure, fullError);
    const { errorCode } = answer;
    this.logService.log(
      `api.service, handleError(), unmodified error data: Code: ${errorCode}, status: ${status}, type: ${type}, message: ${this.toText(answer)}`,
    );

    const message = this.findMessage(failure, answer);
    const formatted = { status, type, errorCode, errorMessage: message, message, said: saidBy(failure) };
    this.logService.log('handleError() ', formatted);
    return fullError ? formatted : message;
  }

  forceLogout(message: string): void {
    this.eventService.publish('EVENT_LOGOUT', { message });
  }

  private readAnswer({ status, code, message, error: body }: Failure, fullError: boolean): Answer {
    const isRefused = body?.error === 'invalid_grant';
    if (isRefused && body.error_description === 'Invalid refresh token')
      return { errorCode: 0, errorMessage: SESSION_EXPIRED };

    const description = body?._metadata?.description ?? '';
    const errors = body?.errors?.length ? body.errors : undefined;
    if (!fullError) return { errorCode: 0, errorMessage: isRefused ? 'invalid_grant' : (errors ?? description) };
    if (status === 401) return { errorCode: 0, errorMessage: '' };

    const first = errors?.[0] ?? { code, message };
    const errorCode = first.code ?? 0;
    return { errorCode, errorMessage: description || this.apiMessageErrorService.getMessage(errorCode, first.message) };
  }

  private findMessage(failure: Failure, answer: Answer): string {
    const { status, type } = failure;
    const { errorCode, errorMessage } = answer;
    const known = this.apiMessageErrorService.apiErrorCodes;
    if (failure === LOGGED_OUT) return known.INVALID_REFRESH_TOKEN.message;
    const general: string = this.translate.instant('Error connecting to tarVEX');
    const unreachable: string = this.translate.instant(UNREACHABLE);
    switch (status) {
      case 0:
        if (isTimeout(failure.error)) return this.translate.instant(UNANSWERED);
        if (type !== 3) return unreachable;
        return this.translate.instant('Connection to server has been rejected. Please contact support.');
      case -1:
        return general + this.translate.instant(' A secure connection could not be established.');
      case 400:
        if (errorMessage !== SESSION_EXPIRED) return general;
        this.forceLogout(known.INVALID_REFRESH_TOKEN.message);
        return known.INVALID_REFRESH_TOKEN.message;
      case 401:
        if (errorMessage === 'invalid_grant') return known.INVALID_USERNAME_PASSWORD.message;
        return this.translate.instant('Access denied. Please try again.');
      case 404:
        return this.toText(answer) || unreachable;
      case 422:
        if (typeof errorMessage !== 'string') return errorMessage[0].message || general;
        return (errorCode === known.COSTCENTER_MISMATCH_ERROR.code && errorMessage) || general;
      case 423:
        return this.toText(answer) || general;
      case 500:
        return this.translate.instant('Server error when trying to process your request. Please contact support.');
      case 503:
        return this.translate.instant(
          'To complete this action you must be online, please establish an internet connection and try again.',
        );
      default:
        return general;
    }
  }

  private toText({ errorMessage }: Answer): string {
    if (typeof errorMessage === 'string') return errorMessage;
    return errorMessage
      .map(({ code = 0, message }) => message || this.apiMessageErrorService.getMessage(code))
      .join(' ');
  }
}

function saidBy({ status = 0, error: body }: Failure): string | undefined {
  // Only a refusal has a reason: a status from 400 to 499 that is not in `UNSETTLED`.
  if (status < 400 || status >= 500 || UNSETTLED.includes(status)) return undefined;
  const texts = body?.errors?.flatMap(({ message }) => message || []) ?? [];
  return texts.join(' ') || body?._metadata?.description;
}
