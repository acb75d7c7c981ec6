import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer } from '../../../testing/server';
import { ApiMessageDataService } from '../../base/queue/api-message-data.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { JobAttachmentsService, PDF } from './job-attachments.service';
import { AttachmentRow, ProjectAttachmentsService } from './project-attachments.service';

const photo = (imageName: string) => ({
  imageName,
  base64: 'iVBORw0KGgo=',
  displayImagePrefix: 'data:image/jpeg;base64,',
});

describe('JobAttachmentsService', () => {
  const record = {
    Id: 4,
    CompanyId: 2,
    Attachments: ['f1', 'f2'].map(TmpFileName => ({ FileName: `${TmpFileName}.pdf`, FolderID: null, TmpFileName })),
  };
  let service: JobAttachmentsService;
  let job: Job;
  let jobs: JobsService;

  beforeEach(async () => {
    TestBed.configureTestingModule({ providers: [withServer()] });
    // Keeps the messages in the queue.
    vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockReturnValue(undefined as never);
    service = TestBed.inject(JobAttachmentsService);
    jobs = TestBed.inject(JobsService);
    job = fromServer(Job, record);
    await jobs.store(fromServer(Job, record));
  });

  const rowOf = (name: string): AttachmentRow => ({
    ...job.jobAttachments.find(({ fileName }) => fileName === name)!,
    downloading: false,
  });
  const names = async () => {
    const stored = await jobs.getBytarVEXId(4);
    expect(stored!.jobAttachments).toEqual(job.jobAttachments);
    return job.jobAttachments.map(({ fileName }) => fileName);
  };
  const messages = async () =>
    (await TestBed.inject(ApiMessageDbService).get()).map(({ apiType, body, url }) => ({ apiType, body, url }));

  it('renames a waiting photo in its message and takes another back, leaving all the rest', async () => {
    await service.add(job, null, [photo('leak.jpg'), photo('tap.jpg')]);
    await service.rename(job, rowOf('leak.jpg'), 'roof.jpg');
    await service.delete(job, rowOf('tap.jpg'));
    expect(await names()).toEqual(['f1.pdf', 'f2.pdf', 'roof.jpg']);
    expect(await messages()).toMatchObject([{ apiType: 'post', body: { ProjectId: 4, FileName: 'roof.jpg' } }]);
    expect(await TestBed.inject(ApiMessageDataService).getCount()).toBe(1);
    expect(await TestBed.inject(ProjectAttachmentsService).getCount()).toBe(1);
  });

  it('tells the server to rename or delete the files that it has, even a photo that has just arrived', async () => {
    await service.add(job, null, [photo('leak.jpg')]);
    await TestBed.inject(ApiMessageDbService).delete();
    await TestBed.inject(ProjectAttachmentsService).update({ tmpFileName: 'f3' }, rowOf('leak.jpg').id!);
    await service.rename(job, rowOf('leak.jpg'), 'roof.jpg');
    await service.delete(job, rowOf('f1.pdf'));
    expect(await names()).toEqual(['f2.pdf', 'roof.jpg']);
    expect(await messages()).toMatchObject([
      { apiType: 'patch', body: { ProjectId: 4, FileName: 'roof.jpg', TmpName: 'f3' } },
      { apiType: 'delete', url: expect.stringContaining('TmpName=f1') },
    ]);
  });

  it('keeps a waiting photo in the list of its job when the job is downloaded', async () => {
    await service.add(job, null, [photo('leak.jpg')]);
    await jobs.updateAPIData([record], false, Job);
    expect(await names()).toEqual(['f1.pdf', 'f2.pdf', 'leak.jpg']);
  });

  it('takes the type of a PDF from the file if the list lacks it, also when it is opened again', async () => {
    const row = rowOf('f1.pdf');
    const downloaded = service.download(job, row, false);
    const request = await nextRequest('/projectAttachments/?tmpName=f1&type=jobs&id=4&module=SE');
    request.flush([{ FileType: PDF, Filename: 'f1.pdf', Base64Data: 'JVBERi0=' }]);
    await downloaded;
    const again = rowOf('f1.pdf');
    await TestBed.inject(ProjectAttachmentsService).loadImageFromDB(again);
    expect([row, again]).toMatchObject([{ fileType: PDF }, { fileType: PDF, image: row.image }]);
  });

  it('lists no photo that the phone has no room for', async () => {
    vi.spyOn(TestBed.inject(ApiMessageDataService), 'store').mockRejectedValue(new Error('full'));
    await expect(service.add(job, null, [photo('leak.jpg')])).rejects.toThrow('full');
    expect(await names()).toEqual(['f1.pdf', 'f2.pdf']);
  });
});
