import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { SILENT } from '../../base/server/api.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { TimesheetProjectsAPIService } from '../projects/timesheet-projects-api.service';
import { ProjectNote, ProjectNotesService } from './project-notes.service';

const record = {
  Id: 1001,
  CompanyId: 0,
  SiteID: 507,
  Notes: 'Valve drips',
  JobNotes: 'Key at the bar',
  OrderNo: 'PO-1',
};
let stored: JobsService;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer()] });
  stored = TestBed.inject(JobsService);
  await stored.store([fromServer(Job, record)], true);
});

const messages = async () =>
  (await TestBed.inject(ApiMessageDbService).get()).map(({ apiType, url, body }) => ({ apiType, url, body }));

it.each<[ProjectNote, string, object]>([
  ['notes', '/jobs/1001?module=SE', { Description: 'Mended' }],
  ['jobNotes', '/jobs/1001?module=SE', { Notes: 'Mended' }],
  ['siteNotes', '/sites/507?module=SE', { SiteNotes: 'Mended' }],
])('sends and stores %s alone', async (field, address, body) => {
  const open = fromServer(Job, record);
  // This change comes from a card, where it may still be discarded.
  open.orderNo = 'PO-2';
  await TestBed.inject(ProjectNotesService).save(open, field, 'Mended');
  expect(await messages()).toEqual([{ apiType: 'patch', url: expect.stringContaining(address), body }]);
  const expected = { [field]: 'Mended', draft: true };
  expect(open).toMatchObject({ ...expected, orderNo: 'PO-2' });
  expect(await stored.getBytarVEXId(1001)).toMatchObject({ ...expected, orderNo: 'PO-1' });
});

it.each<[ProjectNote, string, object]>([
  ['notes', 'Notes', { Description: 'Mended<div>Dog</div>' }],
  ['jobNotes', 'JobNotes', { Notes: 'Mended<div>Dog</div>' }],
  ['siteNotes', 'SiteNotes', { SiteNotes: 'Mended<div>Dog</div>' }],
])('sends %s with what the office has written there meanwhile', async (field, key, body) => {
  const open = fromServer(Job, { ...record, [key]: 'Broken' });
  const current = fromServer(Job, { ...record, [key]: 'Broken<p>Dog</p>' });
  vi.spyOn(TestBed.inject(TimesheetProjectsAPIService), 'getProject').mockResolvedValue(current);
  await TestBed.inject(ProjectNotesService).save(open, field, 'Mended');
  const [message] = await TestBed.inject(ApiMessageDbService).get();
  const [handler] = TestBed.inject(MessageHandlersService).of(message);
  expect(await handler.load!(message, SILENT)).toEqual(body);
});

it('leaves an open job as it was if the phone is full', async () => {
  const open = fromServer(Job, record);
  vi.spyOn(stored, 'changeStored').mockRejectedValue(new Error('disk is full'));
  await expect(TestBed.inject(ProjectNotesService).save(open, 'notes', 'Mended')).rejects.toThrow('disk is full');
  expect(open).toMatchObject({ notes: 'Valve drips', draft: false });
});
