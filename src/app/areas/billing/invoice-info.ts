import { OfferedScript } from '../notes/scripts.service';

export interface InvoiceContact {
  Name: string;
  Email: string | null;
  Position: string | null;
}

export interface PaymentMethod {
  paymentID: number | string;
  paymentName: string;
  /** The finance charge in percent of the payment. It is added to the payment. */
  financeCharge: number;
}

/** An invoice as the server describes it. */
export interface InvoiceInfo {
  invoiceID: number;
  jobID: number;
  customerName: string;
  description: string | null;
  /** The addresses that the invoice goes to if nobody else is chosen. */
  emails: string[] | null;
  customerContacts: InvoiceContact[] | null;
  siteContacts: InvoiceContact[] | null;
  invoiceScripts: OfferedScript[] | null;
  paymentMethods: PaymentMethod[] | null;
  customerPaymentMethodID: number | string | null;
  customerPaymentMethodName: string | null;
  isInvoiceApproved: boolean;
  invoiceType: number;
  /** The payment method that Square processes, and the id of the company's location there. */
  squareDetails: { squarePaymentID: number | string; squareLocation: string } | null;
  totals: {
    jobTotal: number;
    alreadyInvoiced: number;
    subtotal: number;
    tax: number;
    /** Still to be paid, with tax and without `unsentPayments`. */
    invoiceAmount: number;
    /** The energy credits that are taken off the total: STCs here, VEECs in `veecsValue`. */
    stcs: number;
    veecsValue: number;
  };
  /** What the customer has paid here and the server doesn't know. */
  unsentPayments?: number;
}

/** What the pages of an invoice hand each other. */
export interface InvoiceParams {
  invoiceInfo: InvoiceInfo;
  companyID: number | null;
  workOrderNotes?: string;
  /** What the technician has billed, without what was invoiced before. */
  jobTotal?: number;
  isExistingInvoice?: boolean;
  /** The address of the page with the list from which the invoice was opened. */
  existingInvoiceNavBackUrl?: string;
  isNavToCurrentDate?: boolean;
  emailAddressListSelected?: string[];
  /** Whether the app was closed on this page, and its next start has led back here. */
  loadLastState?: boolean;
  /** The description as it was typed before the app was closed. */
  typedDescription?: string;
}
