import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { State } from '../../../dev/tenant/sample/sample';
import { AttachmentUploadsService, isChanged } from '../../app/areas/attachments/attachment-uploads.service';
import { Attachment } from '../../app/areas/files/attachment';
import { AttachmentDBService } from '../../app/areas/files/attachment-db.service';
import { ApiMessageService } from '../../app/base/queue/api-message.service';
import { Deeds, JOBS, aJob, deed, queue } from './deeds';

const aPhoto = fc.nat(2);

/** Photos of jobs, which may be renamed or deleted at any time. */
export class Photos implements Deeds {
  private readonly taken: { uuID: string; job: number; name: string }[] = [];
  private count = 0;

  readonly all = {
    'take photo': deed([aJob, fc.boolean()], async (job, isPageLeft) => {
      const name = `${++this.count}.jpg`;
      const photo = Object.assign(new Attachment(), {
        uuID: crypto.randomUUID(),
        id: job,
        type: 'jobs',
        name,
        url: `data:image/jpeg;base64,${btoa(name)}`,
        draft: true,
        companyID: 0,
      });
      await this.table.store(photo, true);
      this.taken.push({ uuID: photo.uuID, job, name });
      // If the page isn't left, the next start of the app uploads the photo.
      if (isPageLeft) await TestBed.inject(AttachmentUploadsService).submit([photo]);
    }),
    'rename photo': deed([aPhoto], async which => {
      const taken = this.taken.at(which);
      if (!taken) return;
      const name = `${++this.count}.jpg`;
      const [photo] = await this.table.changeStored(
        { filters: { uuID: taken.uuID } },
        stored => Object.assign(stored, isChanged(stored) ? { name } : { name, uploading: 1 }),
        ['uuID'],
      );
      taken.name = name;
      if (isChanged(photo)) return;
      const entityObj = Object.assign(photo, { moduleName: 'SE' });
      await TestBed.inject(ApiMessageService).createPatchMessage({ entityObj });
    }),
    'delete photo': deed([aPhoto], async which => {
      const taken = this.taken.at(which);
      if (!taken) return;
      const [photo] = await this.table.get({ filters: { uuID: taken.uuID } });
      await this.table.delete({ filters: { uuID: taken.uuID } });
      await queue({ entityObj: Object.assign(photo, { moduleName: 'SE' }), isDeleteMsg: true });
      this.taken.splice(which, 1);
    }),
  };

  private get table(): AttachmentDBService {
    return TestBed.inject(AttachmentDBService);
  }

  async check({ attachments }: State): Promise<void> {
    const isOurs = (job: unknown, key: string) => JOBS.includes(job as number) && !key.startsWith('f7');
    const stored = await this.table.get({ filters: { type: 'jobs' } });
    const here = stored.filter(({ id, tempName }) => isOurs(id, tempName));
    const there = attachments.filter(({ ID, Type, TempName }) => Type === 'jobs' && isOurs(ID, TempName));
    expect(there.map(({ ID, Name }) => `${Name} of ${ID}`).sort()).toEqual(
      this.taken.map(({ job, name }) => `${name} of ${job}`).sort(),
    );
    expect(here.map(({ id, tempName, name, uploading }) => [id, tempName, name, uploading].join()).sort()).toEqual(
      there.map(({ ID, TempName, Name }) => [ID, TempName, Name, 0].join()).sort(),
    );
  }
}
