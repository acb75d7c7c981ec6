import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import { roundAmount } from '../../base/basics/money';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { JobsService } from '../projects/jobs.service';
import { JobInvoice } from '../projects/project-ts';
import { InvoicePayment } from './invoice-payment';

/** The payments that were taken on this device and that the server lacks. The customer has paid all the same. */
@Injectable({ providedIn: 'root' })
export class PaymentsService {
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly eventService = inject(EventService);
  private readonly jobsService = inject(JobsService);

  constructor() {
    inject(MessageHandlersService).register(['payment'], { removed: message => this.count(message) });
  }

  /** What waits to be sent, by the number of the invoice. */
  async getWaiting(): Promise<Map<number, number>> {
    const waiting = new Map<number, number>();
    for (const { entity } of await this.apiMessageDbService.get({ filters: { entityType: 'payment' } })) {
      const { invoiceNumber, amount } = entity!.entityObj as InvoicePayment;
      // The server writes the same number as a text, too.
      const invoice = Number(invoiceNumber);
      waiting.set(invoice, roundAmount((waiting.get(invoice) ?? 0) + amount!));
    }
    return waiting;
  }

  /** What has arrived counts on the stored job, too, until a refresh brings it. */
  private async count({ status, entity }: ApiMessage): Promise<void> {
    if (status !== 'successful') return;
    const { jobId, invoiceNumber, amount } = entity!.entityObj as InvoicePayment;
    const payment = { invoiceId: invoiceNumber!, amountReceived: amount! };
    await this.jobsService.changeStored({ filters: { tarVEXId: jobId! } }, job =>
      countPayment(job.jobInvoices, payment),
    );
    this.eventService.publish('INVOICE_PAYMENT_SENT', payment);
  }
}

interface ReceivedPayment {
  invoiceId: number | string;
  amountReceived: number;
}

export function countPayment(invoices: JobInvoice[] | null, { invoiceId, amountReceived }: ReceivedPayment): void {
  const invoice = invoices?.find(({ invoiceID }) => Number(invoiceID) === Number(invoiceId));
  if (invoice) invoice.amountApplied = String(roundAmount((parseFloat(invoice.amountApplied) || 0) + amountReceived));
}
