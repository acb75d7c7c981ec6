import { OfferedScript } from '../notes/scripts.service';

export interface InvoiceContact {
  Name: string;
  Email: string | null;
  Position: string | null;
}

export interface PaymentMethod {
  paymentID: number | string;
  paymentName: string;
  /** Percent of what is paid, on top of it. */
  financeCharge: number;
}

/** An invoice as the server describes it. */
export interface InvoiceInfo {
  invoiceID: number;
  jobID: number;
  customerName: string;
  description: string | null;
  /** Who gets it if nobody else is chosen. */
  emails: string[] | null;
  customerContacts: InvoiceContact[] | null;
  siteContacts: InvoiceContact[] | null;
  invoiceScripts: OfferedScript[] | null;
  paymentMethods: PaymentMethod[] | null;
  customerPaymentMethodID: number | string | null;
  customerPaymentMethodName: string | null;
  isInvoiceApproved: boolean;
  invoiceType: number;
  /** The method that the card reader takes, and where the company has it. */
  squareDetails: { squarePaymentID: number | string; squareLocation: string } | null;
  totals: {
    jobTotal: number;
    alreadyInvoiced: number;
    subtotal: number;
    tax: number;
    /** Still to be paid, with tax and without `unsentPayments`. */
    invoiceAmount: number;
    /** Energy credits. */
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
  /** Of the page whose list of invoices it was opened from. */
  existingInvoiceNavBackUrl?: string;
  isNavToCurrentDate?: boolean;
  emailAddressListSelected?: string[];
  /** The app has ended meanwhile, and its next start led back. */
  loadLastState?: boolean;
  /** The description, as far as it was typed then. */
  typedDescription?: string;
}
