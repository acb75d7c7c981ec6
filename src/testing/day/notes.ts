import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { State } from '../../../dev/tenant/sample/sample';
import type { Tenant } from '../../../dev/tenant/tenant';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { ProjectNote, ProjectNotesService } from '../../app/areas/service/project-notes.service';
import { ApiMessageDbService } from '../../app/base/queue/api-message-db.service';
import { Deeds, deed, isAsking } from './deeds';
import { SharedNote, anEdit } from './shared-note';

const JOB = 1004;
const SITE = 501;

/** The notes by their names on the server, each with its name on the phone. */
const NOTES = { JobNotes: 'jobNotes', Notes: 'notes', SiteNotes: 'siteNotes' } as const satisfies Record<
  string,
  ProjectNote
>;
type Name = keyof typeof NOTES;

const aNote = fc.constantFrom('JobNotes', 'Notes', 'SiteNotes');

/** The notes of a job and its site, which the technician and the office write. */
export class Notes implements Deeds {
  private readonly notes = { JobNotes: new SharedNote(), Notes: new SharedNote(), SiteNotes: new SharedNote() };
  private office!: Tenant;

  readonly all = {
    'write note': deed([aNote, anEdit], async (name: Name, edit) => {
      const job = (await TestBed.inject(JobsService).getBytarVEXId(JOB))!;
      const text = this.notes[name].edit('technician', job[NOTES[name]], edit);
      await TestBed.inject(ProjectNotesService).save(job, NOTES[name], text);
      this.notes[name].keepOwn(text);
    }),
    'office writes note': deed([aNote, anEdit], async (name: Name, edit) => {
      const isQueued = (await TestBed.inject(ApiMessageDbService).get()).some(({ projectId }) => projectId === JOB);
      if (isAsking()) return;
      const { jobs, sites } = this.office.state;
      const text = this.notes[name].edit('office', this.onServer[name], edit);
      this.office.save(jobs, { ...this.onServer, [name]: text });
      if (name === 'SiteNotes') this.office.save(sites, { ...sites.find(({ Id }) => Id === SITE), SiteNotes: text });
      this.notes[name].keepOffices(text, isQueued);
    }),
  };

  plan(_: State, office: Tenant): void {
    this.office = office;
  }

  private get onServer() {
    return this.office.state.jobs.find(({ Id }) => Id === JOB)!;
  }

  async check(): Promise<void> {
    const job = (await TestBed.inject(JobsService).getBytarVEXId(JOB))!;
    expect(job.draft).toBe(false);
    for (const name of Object.keys(NOTES) as Name[]) {
      expect(job[NOTES[name]]).toBe(this.onServer[name]);
      this.notes[name].check(this.onServer[name]);
    }
  }
}
