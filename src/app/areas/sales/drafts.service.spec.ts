import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage } from '../../../testing/local-store';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { Customer } from '../customers/customer';
import { DraftsService } from './drafts.service';
import { ProjectsService } from './project.service';
import { wholeProject } from './sale-changes';
import { SalesProject } from './sales-project';

const draftOf = (changes: Partial<SalesProject>) => Object.assign(new SalesProject(), { draft: true, ...changes });

describe('DraftsService', () => {
  let drafts: DraftsService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [withKeyValueStorage(), DraftsService] });
    drafts = TestBed.inject(DraftsService);
  });

  it('lists the last changed ones and tells when there are too many', async () => {
    const projects = Array.from({ length: 51 }, (_, hour) =>
      draftOf({
        id: `draft-${hour}`,
        lastModifiedDate: `2026-03-0${1 + Math.floor(hour / 24)} ${10 + (hour % 10)}:00`,
      }),
    );
    projects[7].lastModifiedDate = '2026-03-04 09:30:00.000+0000';
    const table = TestBed.inject(ProjectsService);
    await table.store([...projects, draftOf({ id: 'sent', draft: false })]);
    const listed = await drafts.get();
    expect(listed).toHaveLength(50);
    expect(listed[0]).toMatchObject({ id: 'draft-7', date: '4th March 2026', createdOffline: true, type: 'Job' });
    expect(drafts.draftOverLimit).toBe(true);

    await drafts.deleteDraft(listed[0]);
    await drafts.deleteDraft(listed[1]);
    expect(await drafts.get()).toHaveLength(49);
    expect(drafts.draftOverLimit).toBe(false);
  });

  it('deletes the waiting messages of a draft, but not that of its new customer', async () => {
    const customerDetails = Object.assign(new Customer(), { id: 'customer', familyName: 'Lee' });
    const project = draftOf({ id: 'draft', customerDetails });
    await TestBed.inject(ProjectsService).store(project);
    const queue = TestBed.inject(ApiMessageService);
    await queue.createMessage([{ entityObj: customerDetails }, wholeProject(project)]);
    await drafts.deleteDraft((await drafts.get())[0]);
    expect(await TestBed.inject(ApiMessageDbService).get()).toMatchObject([{ entityId: 'customer' }]);
  });
});
