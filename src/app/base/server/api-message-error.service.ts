import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { failureText } from '../basics/failure-text';
import { injectLazily } from '../basics/inject-lazily';
import { ToastOptions, ToastService } from '../basics/toast.service';
import { translatable } from '../basics/translatable';

/** What the user reads when the server refuses something, by the server's error code. */
const ERROR_TEXTS: Record<number, string> = translatable({
  1: 'Customer not found or does not exist in tarVEX.',
  2: 'Site not found or does not exist in tarVEX.',
  3: 'Mandatory column "customer ID" not provided',
  4: 'Mandatory column "site ID" is not provided',
  51: 'Customer not found or does not exist in tarVEX.',
  52: 'Site not found or does not exist in tarVEX.',
  53: 'Membership not found or does not exist in tarVEX',
  101: 'Mandatory column "cost centre" not provided',
  102: 'Cost centre not found or does not exist in tarVEX.',
  151: 'Mandatory column "labour rate" is not provided',
  152: 'Labour rate not found or does not exist in tarVEX.',
  153: 'Mandatory column "pre-build" is not provided',
  154: 'Pre-build is not found or does not exist in tarVEX.',
  155: 'Mandatory column "stock item" is not provided',
  156: 'Stock item is not found or does not exist in tarVEX.',
  157: 'Mandatory column "type" is not present so was not validated',
  158: 'Mandatory column "description" is not present so was not validated',
  159: 'Mandatory column "sell price" is not present so was not validated',
  160: 'Mandatory column "membership" is not provided',
  201: 'Cost centre catalogue item for this job not found or does not exist in tarVEX.',
  202: 'Cost centre one off item for this job not found or does not exist in tarVEX.',
  203: 'Cost centre pre-build for this job not found or does not exist in tarVEX.',
  204: 'Cost centre labour rate for this job not found or does not exist in tarVEX.',
  205: 'Cost centre catalogue item for this quote not found or does not exist in tarVEX.',
  206: 'Cost centre one off item for this quote not found or does not exist in tarVEX.',
  207: 'Cost centre pre-build for this quote not found or does not exist in tarVEX.',
  208: 'Cost centre labour rate for this quote not found or does not exist in tarVEX.',
  209: 'Cost centre for this job not found or does not exist in tarVEX.',
  210: 'Cost centre for this quote not found or does not exist in tarVEX.',
  211: 'Job not found or does not exist in tarVEX',
  212: 'Quote not found or does not exist in tarVEX.',
  213: 'This job is currently opened by another user. Please try again later.',
  214: 'This quote is currently opened by another user. Please try again later.',
  215: 'This job/quote is currently opened by another user. Please try again later.',
  216: 'This job/quote is not found or does not exist in tarVEX.',
  217: 'Schedule not found. Please click retry for other errors with the same job no.',
  218: 'Task not found.',
  219: 'Could not submit task. Please try again later.',
  251: 'Tax code not found or does not exist in tarVEX.',
  301: 'Access denied. One or more options are locked in tarVEX. Unlock these in order to proceed.',
  451: 'Unable to create invoice.',
  501: 'Could not load Invoice.',
  502: 'No payment method found.',
  503: 'Invoice ID not found.',
});

/** The server's error codes that decide what the app does next. */
export const ErrorCode = {
  costCentreNotFound: 102,
  /** The error codes 201 to 208 are about a line of a job or quote. */
  firstAboutLine: 201,
  /** The error codes 209 and 210 are about an option. */
  firstAboutOption: 209,
  /** The error codes 211 to 216 are about the whole job or quote. */
  firstAboutProject: 211,
  jobNotFound: 211,
  quoteNotFound: 212,
  /** Somebody in the office has the job or quote open. */
  projectLocked: 215,
  /** The server doesn't say whether it misses a job or a quote. */
  projectNotFound: 216,
  invoiceNotFound: 503,
};

/** The error text for a request that got no answer. Only the login shows it. Elsewhere another text takes its place. */
export const UNREACHABLE = translatable(
  "Couldn't connect to the URL provided. Please check that the URL and domain are correct.",
);

const OFFLINE = translatable('You need to be online');

/** The error text for a request that took too long, or that the technician has given up. */
export const UNANSWERED = translatable('No answer from tarVEX. You can safely try again: nothing is done twice.');

/** Finds the text that people read when the server refused something. */
@Injectable({ providedIn: 'root' })
export class ApiMessageErrorService {
  private readonly toastService = injectLazily(() => ToastService);
  private readonly translate = inject(TranslateService);

  /** Failures that other parts of the app recognise, by `code` or by `message` in the current language. */
  get apiErrorCodes() {
    const entry = (code: number, text: string) => ({ code, message: this.translate.instant(text) as string });
    return {
      COSTCENTER_MISMATCH_ERROR: entry(11, translatable('Job Cost Center not found in tarvex')),
      INVALID_REFRESH_TOKEN: entry(
        400,
        translatable('Sorry, your session has expired.  You will need to log in again to continue.'),
      ),
      INVALID_USERNAME_PASSWORD: entry(
        401,
        translatable("Sorry, we don't recognise that username/password. Please try again later."),
      ),
      PASSWORD_AUTH_GENERIC_ERROR: entry(402, translatable('An unknown error has occurred.')),
    };
  }

  /**
   * Whether a request failed because the session has expired. Callers say nothing about it, because the logout that
   * follows does.
   */
  isExpiredSession(failure: unknown): boolean {
    return failureText(failure) === this.apiErrorCodes.INVALID_REFRESH_TOKEN.message;
  }

  /** Tells the technician why something failed. The text stays until he has read it. */
  tell(failure: unknown): void {
    if (this.isExpiredSession(failure)) return;
    void this.toastService().presentToast(this.getReason(failure), ToastOptions.untilClosed());
  }

  /**
   * The text that tells the technician why something failed. Takes what a request fails with, with or without
   * `throwFullError`.
   */
  getReason(failure: unknown): string {
    const { status, errorCode = 0, about }: { status?: number; errorCode?: number; about?: string } = Object(failure);
    const text = failureText(failure);
    const unanswered: string = this.translate.instant(UNANSWERED);
    // Without an answer there is nothing more to say.
    if (text === unanswered || (status === 0 && !text)) return unanswered;
    if (status === 0 || this.isUnreachable(text)) return this.translate.instant(OFFLINE);
    // If a job or quote no longer exists, the server's own text says so.
    const isNamed = errorCode === ErrorCode.quoteNotFound || /(Quote|Job) not found\.$/.test(text);
    const isOwnText = typeof failure === 'string' || isNamed || this.isExpiredSession(failure);
    const reason = (isOwnText && this.translate.instant(text || ' ').trim()) || this.getMessage(errorCode);
    return about ? `${about}: ${reason}` : reason;
  }

  private isUnreachable(text: string): boolean {
    return text === this.translate.instant(UNREACHABLE);
  }

  getAPIErrorCode(code: number): { code: number; message: string } | undefined {
    return Object.values(this.apiErrorCodes).find(entry => entry.code === code);
  }

  getMessage(code: number, serverText?: string): string {
    if (code in ERROR_TEXTS) return this.translate.instant(ERROR_TEXTS[code]);
    if (!serverText) return this.getDefaultMessage();
    return this.translate.instant('An unknown error has occurred. Error received: ') + serverText;
  }

  getDefaultMessage(): string {
    return this.translate.instant('An unknown error has occurred.');
  }

  getErrorMessageString(error: ErrorTexts): string {
    if (this.isUnreachable(error.errorMessage)) return this.translate.instant(OFFLINE);
    return error.errorMessage ? this.getErrorMessage(error) : this.getDefaultMessage();
  }

  private getErrorMessage({ errorCode, errorMessage, said }: ErrorTexts): string {
    if (said && !(errorCode in ERROR_TEXTS)) return said;
    return errorCode ? this.getMessage(errorCode) : errorMessage;
  }
}

type ErrorTexts = { errorCode: number; errorMessage: string; said?: string };
