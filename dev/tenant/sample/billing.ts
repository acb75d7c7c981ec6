import type { ServerRecord } from '../records.ts';

/** How customers pay, and a deposit that was invoiced before the work began. */
export const sampleBilling = () => ({
  paymentMethods: [
    { paymentID: 1, paymentName: 'Cash', financeCharge: 0 },
    { paymentID: 2, paymentName: 'Cheque', financeCharge: 0 },
    { paymentID: 3, paymentName: 'Credit card', financeCharge: 1.5 },
    { paymentID: 4, paymentName: 'Square', financeCharge: 0 },
  ],
  squareDetails: { squarePaymentID: 4, squareLocation: 'BRISBANE' },
  invoices: [{ Id: 5588, JobID: 1007, SubTotal: 100, Tax: 10, Description: 'Deposit.', Type: 1 }] as ServerRecord[],
  payments: [] as ServerRecord[],
});
