import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM } from '../../../dev/tenant/sample/company';
import type { State } from '../../../dev/tenant/sample/sample';
import { InvoicePayment } from '../../app/areas/billing/invoice-payment';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { MobileStatusLog } from '../../app/areas/projects/mobile-status-log';
import { ProjectLogMessage } from '../../app/areas/projects/project-log-message';
import { Deeds, JOBS, TODAY, aJob, costCentreOf, deed, queue } from './deeds';

const TRAVELLING = 11;
const INVOICE = 70;

/** What the office is told besides: where the technician is, what he notes on a job, what a customer has paid. */
export class Reports implements Deeds {
  private readonly statuses: string[] = [];
  private readonly logs: string[] = [];
  private readonly payments: number[] = [];
  private readonly notes: Record<number, string> = {};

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
    note: deed([aJob, fc.constantFrom('a', 'b', 'c')], async (job, jobNotes) => {
      const jobs = TestBed.inject(JobsService);
      const project = (await jobs.getBytarVEXId(job))!;
      Object.assign(project, { jobNotes, hasNotesChanged: true, draft: true });
      await jobs.updateRecordByTarvexId(project);
      await queue({ entityObj: project });
      this.notes[job] = jobNotes;
    }),
  };

  async check({ mobileStatusLogs, payments, projectLogs, jobs }: State): Promise<void> {
    const paid = payments.filter(({ InvoiceID }) => InvoiceID === INVOICE);
    expect(paid.map(({ Amount }) => Amount).sort()).toEqual(this.payments.toSorted());
    const statusLogs = mobileStatusLogs.filter(({ ProjectID }) => JOBS.includes(ProjectID));
    expect(statusLogs.map(({ TimeStamp }) => TimeStamp).sort()).toEqual(this.statuses.toSorted());
    expect(projectLogs.map(({ message }) => message).sort()).toEqual(this.logs.toSorted());
    for (const id of JOBS) {
      const notes = this.notes[id] ?? '';
      expect(jobs.find(({ Id }) => Id === id)!['JobNotes']).toBe(notes);
      expect(await TestBed.inject(JobsService).getBytarVEXId(id)).toMatchObject({ jobNotes: notes, draft: false });
    }
  }
}
