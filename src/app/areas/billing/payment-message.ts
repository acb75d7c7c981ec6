import { PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { InvoicePayment } from './invoice-payment';

class PaymentEntity extends entityOf('payment', InvoicePayment) {
  override getURL(): string {
    return '/payment/?module=IV';
  }
}

export class PaymentPostMessage extends PostMessage(PaymentEntity) {
  override bodyOf(payment: InvoicePayment): object {
    return {
      InvoiceID: payment.invoiceNumber,
      Amount: payment.amount,
      PaymentType: payment.paymentType,
      JobID: payment.jobId,
      Date: payment.date,
      PaymentReference: payment.paymentReference,
      FinanceCharge: payment.financeCharge,
      ChequeNumber: payment.chequeNumber,
      Notes: payment.notes,
    };
  }
}
