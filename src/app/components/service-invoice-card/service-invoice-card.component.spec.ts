import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { InvoicePayment } from '../../areas/billing/invoice-payment';
import { Job } from '../../areas/projects/job';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { fromServer } from '../../base/store/from-server';
import { ServiceInvoiceCardComponent } from './service-invoice-card.component';

it('adds a payment that waits to be sent to an amount that the server writes with a comma', async () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  const payment = { companyId: 0, jobId: 4, invoiceNumber: 70, amount: 50, due: 965.5 };
  const messages = TestBed.inject(ApiMessageService).makeMessages({
    entityObj: Object.assign(new InvoicePayment(), payment),
  });
  await TestBed.inject(ApiMessageDbService).storeMessages(await messages);
  const job = fromServer(Job, { JobInvoices: [{ invoiceID: 70, amountApplied: '1,234.50', total: 2200 }] });
  const card = TestBed.createComponent(ServiceInvoiceCardComponent);
  card.componentRef.setInput('jobInvoices', job.jobInvoices);
  card.componentRef.setInput('projectInfo', job);
  card.autoDetectChanges();
  await vi.waitFor(() => expect(textsOf(card.nativeElement)).toContain('Paid, waiting to be sent: $50.00'));
  expect(textsOf(card.nativeElement)).toEqual(expect.arrayContaining(['$1,284.50', '$2,200.00']));
});
