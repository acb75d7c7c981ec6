import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { InvoiceInfo } from '../../areas/billing/invoice-info';

/** Who is to pay, and for which job. */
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
