import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import { readAmount, roundAmount } from '../../base/basics/money';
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
    inject(MessageHandlersService).register(['payment'], { removed: message => this.countOnJob(message) });
  }

  /**
   * Adds a payment that has arrived to the invoices of its job, unless they were read from the server since and count
   * it already.
   */
  async count(invoices: JobInvoice[] | null, payment: SentPayment): Promise<void> {
    const invoice = invoices?.find(({ invoiceID }) => Number(invoiceID) === Number(payment.invoiceNumber));
    if (!invoice) return;
    const waiting = await this.getWaiting(invoice.invoiceID);
    const due = dueOf(invoice);
    const received = missingIn(due, [...waiting, payment]) - missingIn(due, waiting);
    invoice.amountApplied = String(roundAmount(appliedTo(invoice) + received));
  }

  async getWaiting(invoiceId: number | string): Promise<SentPayment[]> {
    const messages = await this.apiMessageDbService.get({ filters: { entityType: 'payment' } });
    const payments = messages.map(({ entity }) => entity!.entityObj as InvoicePayment);
    // The server sends invoice numbers as numbers and as texts.
    return payments.filter(({ invoiceNumber }) => Number(invoiceNumber) === Number(invoiceId));
  }

  /** Counts a sent payment on the stored job at once, without waiting for a refresh. */
  private async countOnJob({ status, entity }: ApiMessage): Promise<void> {
    if (status !== 'successful') return;
    const payment = entity!.entityObj as InvoicePayment;
    await this.jobsService.changeStored({ filters: { tarVEXId: payment.jobId! } }, job =>
      this.count(job.jobInvoices, payment),
    );
    this.eventService.publish('INVOICE_PAYMENT_SENT', payment);
  }
}

type SentPayment = Partial<Pick<InvoicePayment, 'invoiceNumber' | 'amount' | 'due'>>;

export const appliedTo = ({ amountApplied }: JobInvoice) => readAmount(amountApplied);

export const dueOf = (invoice: JobInvoice) => readAmount(invoice.total) - appliedTo(invoice);

/**
 * How much of these payments must still be taken off `due`. The server may have booked some of them already, although
 * its answer got lost.
 */
export function missingIn(due: number, payments: SentPayment[]): number {
  const left = Math.min(...payments.map(payment => payment.due! - payment.amount!));
  const sums = payments.reduce((sums, { amount }) => [...sums, ...sums.map(sum => roundAmount(sum + amount!))], [0]);
  const missing = roundAmount(due - left);
  return sums.includes(missing) ? missing : sums.at(-1)!;
}
