import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM } from '../../../dev/tenant/sample/company';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { AttachmentUploadsService } from '../../app/areas/attachments/attachment-uploads.service';
import { Attachment } from '../../app/areas/files/attachment';
import { AttachmentDBService } from '../../app/areas/files/attachment-db.service';
import { Job } from '../../app/areas/projects/job';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { QuoteService } from '../../app/areas/sales/quote.service';
import { SCHEDULE_QUOTE_TYPE, Schedule } from '../../app/areas/time/schedule';
import { ScheduleBlock } from '../../app/areas/time/schedule-block';
import { SchedulesDbService } from '../../app/areas/time/schedules-db.service';
import { SchedulesService } from '../../app/areas/time/schedules.service';
import { fromServer } from '../../app/base/store/from-server';
import { Deeds, TODAY, deed, queue, unlessLoggedOut } from './deeds';

const QUOTE = 2002;
const COST_CENTRE = 20021;

/** A quote that is worked on until the customer wants it as a job. */
export class Conversions implements Deeds {
  private times: string[] = [];
  private photos = 0;
  private job?: number;
  /** Whether the customer has accepted the quote. From then on, the technician only tries to turn it into a job. */
  private isAccepted = false;
  /** The service that is converting the quote at the moment. The technician can only wait for it. */
  private converter?: QuoteService;

  readonly all = {
    'work on quote': deed([fc.constantFrom('09:00', '10:00')], async time => {
      if (this.isAccepted) return;
      const key = { date: TODAY, projectId: QUOTE, associatedId: COST_CENTRE, scheduleType: SCHEDULE_QUOTE_TYPE };
      const table = TestBed.inject(SchedulesDbService);
      const stored = await table.get({ filters: key, returnFirst: true });
      const schedule = stored ?? Object.assign(new Schedule(), key);
      const times = [...new Set([...this.times, `${TODAY} ${time}`])].sort();
      const blocks = times.map(startTime => {
        const block = Object.assign(new ScheduleBlock(), { labourTypeId: 1, isJobCard: true });
        block.setStartTime(startTime);
        block.setEndTime(startTime.replace(':00', ':45'));
        return block;
      });
      Object.assign(schedule, { scheduleBlocks: blocks, jobcardBlocks: blocks, draft: true });
      await Promise.all([
        queue({ entityObj: schedule }),
        stored ? table.updateMultiple([schedule]) : table.store(schedule, true),
      ]);
      this.times = times;
    }),
    'photo of quote': deed([], async () => {
      if (this.isAccepted) return;
      const name = `quote ${this.photos}.jpg`;
      const url = `data:image/jpeg;base64,${btoa(name)}`;
      const place = { id: QUOTE, type: 'quotes', companyID: 0 };
      const photo = Object.assign(new Attachment(), { ...place, uuID: crypto.randomUUID(), name, url, draft: true });
      await TestBed.inject(AttachmentDBService).store(photo, true);
      this.photos++;
      await TestBed.inject(AttachmentUploadsService).submit([photo]);
    }),
    'convert quote': deed([], async () => {
      const quotes = TestBed.inject(QuoteService);
      if (this.converter === quotes) return;
      Object.assign(this, { isAccepted: true, converter: quotes });
      void this.convert()
        .catch(() => undefined)
        .finally(() => (this.converter = undefined));
    }),
  };

  private async convert(): Promise<void> {
    if (this.job) return;
    const quote = { companyId: 0, tarVEXId: QUOTE };
    const body = { IsServiceModule: true } as const;
    const quotes = TestBed.inject(QuoteService);
    const answer = await unlessLoggedOut(quotes.processConvertQuoteToJob(quote, body));
    if (!answer?.success) return;
    this.job = answer.job!['Id'];
    await TestBed.inject(JobsService).updateOrInsertBulkWithTarvexId([fromServer(Job, answer.job!)]);
    await TestBed.inject(SchedulesService).mapAndupdateOrInsertSchedulesFromApi(answer.Schedule as ServerRecord[]);
    quotes.endConversion(quote, answer.job!, body);
  }

  async end(): Promise<void> {
    await this.convert();
  }

  async check({ jobs, schedules, attachments }: State): Promise<void> {
    expect(jobs.filter(({ Notes }) => Notes === 'Price for supply and fit.').map(({ Id }) => Id)).toEqual([this.job]);
    const worked = schedules.filter(
      ({ AssociatedId, Date, EmployeeID }) => AssociatedId === COST_CENTRE && Date === TODAY && EmployeeID === SAM,
    );
    expect(
      worked
        .flatMap(({ ProjectId, Blocks }) =>
          Blocks.filter(({ IsJobCard }: ServerRecord) => IsJobCard).map(
            ({ StartTime }: ServerRecord) => `${ProjectId} ${StartTime}`,
          ),
        )
        .sort(),
    ).toEqual(this.times.map(time => `${this.job} ${time}`));
    const names = attachments.filter(({ Name }) => /^quote \d/.test(Name)).map(({ ID, Type }) => `${Type} ${ID}`);
    expect(names).toEqual(Array(this.photos).fill(`jobs ${this.job}`));
  }
}
