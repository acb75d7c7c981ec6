import { Injectable } from '@angular/core';

/** Whether a job is being finished with an invoice, and sent while the technician waits. */
@Injectable({ providedIn: 'root' })
export class InvoiceApiMessageService {
  IsInvoicingOn = false;

  setInvoicing(isOn: boolean): void {
    this.IsInvoicingOn = isOn;
  }
}
