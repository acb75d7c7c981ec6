import { fromServer } from '../../base/store/from-server';
import { Job } from './job';
import { ProjectAttachment } from './project-attachment';
import { ProjectTS } from './project-ts';
import { Quote } from './quote';

describe('a project', () => {
  it('keeps what the device alone knows when the server sends it again', () => {
    const job = fromServer(Job, {});
    expect(job.isActivity).toBe(false);
    job.setDraft(true);
    job.setAttachments([new ProjectAttachment()]);
    job.mapAPIData({ Id: 7 });
    expect([job.tarVEXId, job.draft, job.getNoOfAttachments()]).toEqual([7, true, 1]);

    const restored = new Job(JSON.parse(JSON.stringify(job)));
    expect([restored.draft, restored.getNoOfAttachments()]).toEqual([true, 0]);
  });

  it('reads ids that may come empty or as text', () => {
    expect(fromServer(ProjectTS, { CustomerDefaultCostCenterID: '', LabourTypeId: '12' })).toMatchObject({
      customerDefaultCostCenterID: null,
      activityLabourTypeId: 12,
    });
    expect(new ProjectTS().activityLabourTypeId).toBeNull();
  });

  it('lists its files apart from those of its site', () => {
    const job = fromServer(ProjectTS, {
      Attachments: [{ FileName: 'plan.pdf', CanDelete: true }],
      SiteAttachmentsFolders: [{ FolderName: 'Access', AttachmentFolderID: 3 }],
    });
    expect(job.getJobAttachments()).toMatchObject([{ fileName: 'plan.pdf', canModify: true }]);
    expect(job.getSiteAttachmentFolders()).toMatchObject([{ folderName: 'Access', folderId: 3 }]);
    job.setJobAttachments([{ ...job.jobAttachments[0], id: 'a', isOpen: true } as never], true);
    expect(job.siteAttachments).toEqual([{ fileName: 'plan.pdf', canModify: true, id: 'a' }]);
  });
});

describe('a job', () => {
  it.each([
    ['invoiced in part', { Stage: 5 }, false, false, false],
    ['fully invoiced', { Stage: 5, IsFullyInvoiced: true }, false, true, true],
    ['fully invoiced if that may be edited', { Stage: 5, IsFullyInvoiced: true }, true, false, false],
    ['archived', { Stage: 6 }, true, false, true],
    ['archived if that may be edited', { Stage: 6 }, false, true, false],
  ])('%s: read only is $4', (_, record, restrictInvoiced, restrictArchived, isReadOnly) =>
    expect(fromServer(Job, record).isAllowEdit(restrictInvoiced, restrictArchived)).toBe(isReadOnly),
  );

  it('is read only as long as it stands for an activity', () => {
    const job = fromServer(Job, {});
    expect(job.isActivity).toBe(false);
    job.isActivity = true;
    expect(job.isAllowEdit(true, true)).toBe(true);
    expect(new Job(JSON.parse(JSON.stringify(job))).isAllowEdit(false, false)).toBe(false);
  });
});

it('a closed quote is read only, unless the company lets archived quotes be edited', () => {
  const quote = fromServer(Quote, { Closed: true });
  expect([quote.isAllowEditQuotes(false), quote.isAllowEditQuotes(true)]).toEqual([true, false]);
  expect(quote.isAllowEdit()).toBe(true);
});
