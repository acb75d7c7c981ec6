import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { InvoiceInfo } from '../../areas/billing/invoice-info';

/** The customer who gets an invoice, and the job that it is for. */
@Component({
  selector: 'invoice-summary',
  template: `
    <p>
      {{ 'Customer' | translate }}
      <strong>{{ invoice.customerName }}</strong>
    </p>
    <span>{{ 'Job' | translate }} #{{ invoice.jobID }}</span>
  `,
  styleUrl: './invoice-summary.component.scss',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InvoiceSummaryComponent {
  @Input({ required: true }) invoice!: InvoiceInfo;
}
