import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { NOT_SAVED } from '../../base/queue/api-message-intake.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { ServerRecord } from '../../base/store/server-record';
import { SalesProject } from './sales-project';

export interface ConversionResult {
  success: boolean;
  /** If the conversion failed, the translated reason. */
  message: string;
  job?: ServerRecord;
  /** The schedules of the new job, for a technician who starts to work on it at once. */
  Schedule?: ServerRecord[];
}

export interface ConversionBody {
  PONumber?: string;
  IsServiceModule?: true;
}

interface SignatureResult {
  success: boolean;
  message: string;
}

/** A quote of the sales module, or one that is worked in Service. */
type AnyQuote = Pick<SalesProject, 'companyId' | 'tarVEXId'> | { companyId: number | null; tarVEXId: number | null };

const NO_RESPONSE = 'No response from the server.';

/**
 * Sends the customer's signature on a quote, and converts a quote to a job. The caller refreshes the data on this
 * device.
 */
@Injectable({ providedIn: 'root' })
export class QuoteService {
  private readonly api = inject(APIService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly logService = inject(LogService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  getQuoteUrl({ companyId, tarVEXId }: AnyQuote): string {
    return `companies/${companyId}/quotes/${tarVEXId}/`;
  }

  async processConvertQuoteToJob(quote: AnyQuote, body: ConversionBody): Promise<ConversionResult> {
    const url = this.getConversionUrl(quote);
    try {
      await this.sendWork(quote);
      // The address is the key by which the server recognises a second try. If it can't be stored, nothing is sent:
      // after a restart, a second try would count as a new conversion.
      await this.idempotencyKeys.reserve(url).catch(error => {
        this.logService.err('No room for the key of a conversion', error);
        throw this.translate.instant(NOT_SAVED);
      });
      const answer = await this.api.post<ServerRecord | null>(url, body, { apiMessageId: url });
      if (!answer) return { success: false, message: this.translate.instant(NO_RESPONSE) };
      const { Schedule, Job } = answer;
      const schedules = Schedule ? { Schedule } : {};
      return { success: true, message: 'Conversion to job successful', job: Job ?? answer, ...schedules };
    } catch (error) {
      this.logService.err('Convert to Job failure', error);
      return { success: false, message: this.errors.getReason(error) };
    }
  }

  /**
   * Called once this device has the new job. The key of the conversion is deleted, so that the quote can be converted
   * again if the office deletes the job. An earlier try may have set another order number.
   */
  endConversion(quote: AnyQuote, job: ServerRecord, { PONumber }: ConversionBody): void {
    this.idempotencyKeys.deleteIdempotencyKey$(this.getConversionUrl(quote));
    const orderNo = job['OrderNo'] || '-';
    const texts = [
      this.translate.instant('Quote {{quoteNo}} updated in tarVEX. Quote converted to job {{jobNo}}.', {
        quoteNo: quote.tarVEXId,
        jobNo: job['Id'],
      }),
      ...(PONumber && PONumber !== orderNo
        ? [this.translate.instant('Its order number in tarVEX is {{orderNo}}.', { orderNo })]
        : []),
    ];
    void this.toastService.presentToast(texts.join(' '), ToastOptions.untilClosed('bottom'));
  }

  private getConversionUrl(quote: AnyQuote): string {
    return `${this.getQuoteUrl(quote)}convert/`;
  }

  /** Sends the hours, photos and assets of a quote that still wait, because its conversion closes the quote. */
  private async sendWork({ tarVEXId }: AnyQuote): Promise<void> {
    const isOfQuote = ({ projectId, messageType, entity, entityType }: ApiMessage) => {
      const record = entity?.entityObj ?? {};
      if (entityType === 'attachments') return record['type'] === 'quotes' && record['id'] === tarVEXId;
      if (entityType === 'asset') return record['isQuote'] && record['projectId'] === tarVEXId;
      if (entityType === 'costcenter-asset') return record['isQuote'] && record['projectID'] === tarVEXId;
      return messageType === 'Quote' && projectId === tarVEXId;
    };
    for (const { id } of (await this.apiMessageDbService.getTimesheetPendingMessages()).filter(isOfQuote)) {
      const reason = await this.messageSender.sendNow(id);
      if (reason) throw reason;
    }
  }

  /**
   * Sends the signature to the option that the customer has accepted. Returns nothing if there is no signature, or no
   * such option.
   */
  async processQuoteSignature(quote: SalesProject, query = ''): Promise<SignatureResult | undefined> {
    const { isQuote, signature, signed } = quote;
    const options = [...quote.getProjectCostCenters(null, false), ...quote.getProjectCostCenters(null, true)];
    // The customer may have bought only a membership.
    const accepted = options.find(({ type }) => type === 'Primary');
    if (!isQuote || !signature || !accepted?.sectionID) return undefined;
    const url = `${this.getQuoteUrl(quote)}sections/${accepted.sectionID}/costCenters/${accepted.tarVEXId}${query}`;
    const [, image] = signature.split(',');
    const [day, time] = [formatDate(signed?.signedAt), formatDate(signed?.signedAt, 'HH:mm')];
    try {
      const answer = await this.api.patch<ServerRecord | null>(url, {
        AcceptanceSignature: [image, day, time, day],
      });
      if (!answer) return { success: false, message: this.translate.instant(NO_RESPONSE) };
      // An answer without `success` means that the server has taken the signature.
      return { success: answer.success ?? true, message: answer.message ?? '' };
    } catch (error) {
      this.logService.err('Signature failure', error);
      return { success: false, message: this.errors.getReason(error) };
    }
  }
}
