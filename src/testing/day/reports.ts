import { SAM } from '../../../dev/tenant/sample/company';
import type { State } from '../../../dev/tenant/sample/sample';
import { InvoicePayment } from '../../app/areas/billing/invoice-payment';
import { MobileStatusLog } from '../../app/areas/projects/mobile-status-log';
import { ProjectLogMessage } from '../../app/areas/projects/project-log-message';
import { Deeds, JOBS, TODAY, aJob, costCentreOf, deed, queue } from './deeds';

const TRAVELLING = 11;
const INVOICE = 70;

/** Small reports to the office: where the technician is, whom he has called, what a customer has paid. */
export class Reports implements Deeds {
  private readonly statuses: string[] = [];
  private readonly logs: string[] = [];
  private readonly payments: number[] = [];

  readonly all = {
    travel: deed([aJob], async projectId => {
      const date = `${TODAY} 08:00:${this.statuses.length}`;
      const place = { projectId, costCenterId: costCentreOf(projectId), isQuote: false, companyId: 0 };
      const status = { ...place, statusId: TRAVELLING, date, jobCardDate: TODAY };
      await queue({ entityObj: Object.assign(new MobileStatusLog(), status) });
      this.statuses.push(date);
    }),
    call: deed([aJob], async projectID => {
      const message = `Call ${this.logs.length}`;
      const log = { projectID, companyID: 0, isQuote: false, employeeID: SAM, message, moduleName: 'SE', date: TODAY };
      await queue({ entityObj: Object.assign(new ProjectLogMessage(), log) });
      this.logs.push(message);
    }),
    pay: deed([aJob], async jobId => {
      const amount = 100 + this.payments.length;
      const payment = { jobId, amount, invoiceNumber: INVOICE, companyId: 0, paymentType: 1, date: TODAY };
      await queue({ entityObj: Object.assign(new InvoicePayment(), payment) });
      this.payments.push(amount);
    }),
  };

  async check({ mobileStatusLogs, payments, projectLogs }: State): Promise<void> {
    const paid = payments.filter(({ InvoiceID }) => InvoiceID === INVOICE);
    expect(paid.map(({ Amount }) => Amount).sort()).toEqual(this.payments.toSorted());
    const statusLogs = mobileStatusLogs.filter(({ ProjectID }) => JOBS.includes(ProjectID));
    expect(statusLogs.map(({ TimeStamp }) => TimeStamp).sort()).toEqual(this.statuses.toSorted());
    expect(projectLogs.map(({ message }) => message).sort()).toEqual(this.logs.toSorted());
  }
}
