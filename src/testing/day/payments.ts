import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { State } from '../../../dev/tenant/sample/sample';
import { CreateInvoiceService } from '../../app/areas/billing/create-invoice.service';
import { InvoicePayment } from '../../app/areas/billing/invoice-payment';
import { ProjectTS } from '../../app/areas/projects/project-ts';
import { fromServer } from '../../app/base/store/from-server';
import { Deeds, deed, queue, unlessLoggedOut } from './deeds';

const JOB = 1004;
const INVOICE = 7001;
const TOTAL = 1100;

/** Payments for one invoice, a part at a time. */
export class Payments implements Deeds {
  private readonly taken: number[] = [];
  /** The open page of the invoice, with the amount that it shows as due. */
  private page?: { app: object; due?: number };

  readonly all = {
    'open invoice': deed([], async () => {
      const page: Payments['page'] = (this.page = { app: this.app });
      void this.readDue().then(
        due => (page.due = due),
        () => undefined,
      );
    }),
    'pay invoice': deed([fc.constantFrom(10, 20, 50)], async amount => {
      const { app, due } = this.page ?? {};
      if (due === undefined || app !== this.app) return;
      expect(due, 'what he paid isn’t asked for again, and counts once').toBe(this.due);
      const payment = { companyId: 0, jobId: JOB, invoiceNumber: INVOICE, amount, due, date: '2026-01-01' };
      await queue({ entityObj: Object.assign(new InvoicePayment(), payment, { paymentType: 1 }) });
      this.taken.push(amount);
      this.page!.due = this.due;
    }),
  };

  plan({ invoices }: State): void {
    invoices.push({ Id: INVOICE, JobID: JOB, Description: '', Type: 1, SubTotal: TOTAL, Tax: 0 });
  }

  private get app(): CreateInvoiceService {
    return TestBed.inject(CreateInvoiceService);
  }

  private get due(): number {
    return this.taken.reduce((due, amount) => due - amount, TOTAL);
  }

  private async readDue(): Promise<number | undefined> {
    const job = fromServer(ProjectTS, { Id: JOB, CompanyId: 0 });
    const invoice = await unlessLoggedOut(this.app.getInvoiceInfo(job, INVOICE));
    return invoice?.totals.invoiceAmount;
  }

  async check({ payments }: State): Promise<void> {
    const booked = payments.filter(({ InvoiceID }) => InvoiceID === INVOICE).map(({ Amount }) => Amount);
    expect(booked.toSorted()).toEqual(this.taken.toSorted());
    expect(await this.readDue()).toBe(this.due);
  }
}
