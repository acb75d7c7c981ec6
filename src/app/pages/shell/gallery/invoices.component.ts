/*
 * Supplies one sample job to the invoice card and one sample invoice to the summary. The job
 * passes through fromServer, which turns the server's field names into those of Job, while the
 * invoice is written directly with the names of InvoiceInfo.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { InvoiceInfo } from '../../../areas/billing/invoice-info';
import { Job } from '../../../areas/projects/job';
import { fromServer } from '../../../base/store/from-server';
import { InvoiceSummaryComponent } from '../../../components/invoice-summary/invoice-summary.component';
import { ServiceInvoiceCardComponent } from '../../../components/service-invoice-card/service-invoice-card.component';

/** Shows the list of a job's invoices, and the summary at the top of a single invoice. */
@Component({
  selector: 'gallery-invoices',
  template: `
    <service-invoice-card navBackUrl="/gallery" [jobInvoices]="job.jobInvoices!" [projectInfo]="job" />
    <invoice-summary [invoice]="invoice" />
  `,
  imports: [InvoiceSummaryComponent, ServiceInvoiceCardComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryInvoicesComponent {
  /**
   * The template asserts that jobInvoices is set, so JobInvoices must stay in this data.
   */
  protected readonly job = fromServer(Job, {
    Id: 1006,
    CompanyId: 1,
    JobInvoices: [{ invoiceID: 5588, amountApplied: '50.00', total: 110 }],
  });
  /**
   * The cast hides that just two fields are filled. A widget that reads any other field of
   * InvoiceInfo gets undefined here, whatever the type says.
   */
  protected readonly invoice = { customerName: 'Mei Chen', jobID: 1006 } as InvoiceInfo;
}
