import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { ProjectTS } from '../projects/project-ts';
import { CreateInvoiceService } from './create-invoice.service';
import { InvoicePayment } from './invoice-payment';

it('an invoice is read once the server knows what was paid', async () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  const payment = Object.assign(new InvoicePayment(), { companyId: 0, jobId: 4, invoiceNumber: 70, amount: 50 });
  const messages = await TestBed.inject(ApiMessageService).makeMessages({ entityObj: payment });
  await TestBed.inject(ApiMessageDbService).storeMessages(messages);
  const job = Object.assign(new ProjectTS(), { companyId: 0, tarVEXId: 4 });
  const invoice = TestBed.inject(CreateInvoiceService).getInvoiceInfo(job, 70);
  (await nextRequest('/payment/?module=IV')).flush(null);
  (await nextRequest('&invoiceID=70&projectID=4')).flush({ invoiceID: 70 });
  expect(await invoice).toEqual({ invoiceID: 70 });
});
