import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { State } from '../../../dev/tenant/sample/sample';
import { AUDIT_BEFORE, AUDIT_STATUS_FAILED, AUDIT_STATUS_PASSED } from '../../app/areas/audits/audit-completion';
import { AuditFillingService } from '../../app/areas/audits/audit-filling.service';
import { AuditRunParams } from '../../app/areas/audits/to-do-audit';
import { JobsService } from '../../app/areas/projects/jobs.service';
import { Deeds, JOBS, TODAY, aJob, costCentreOf, deed } from './deeds';

const TRENCHES = 8110;

/** Does the same audit again and again on several jobs. */
export class Audits implements Deeds {
  private readonly statuses: Record<number, number[]> = Object.fromEntries(JOBS.map(id => [id, []]));

  readonly all = {
    audit: deed([aJob, fc.boolean()], async (job, hasPassed) => {
      const projectInfo = await TestBed.inject(JobsService).getBytarVEXId(job);
      const run = TestBed.runInInjectionContext(() => new AuditFillingService());
      const status = hasPassed ? AUDIT_STATUS_PASSED : AUDIT_STATUS_FAILED;
      run.initAuditComplition({
        projectInfo,
        schedule: { associatedId: costCentreOf(job) },
        auditType: AUDIT_BEFORE,
        allGroupAudits: { type: 2, name: 'Job safety analysis' },
        auditQuestions: [{ id: TRENCHES, auditCategory: 8100, result: hasPassed ? null : 'fail' }],
        currentDate: TODAY,
      } as unknown as AuditRunParams);
      await run.submitAudit(status);
      this.statuses[job].push(status);
      await run.updateProjectAuditComplition();
    }),
  };

  async check({ jobs }: State): Promise<void> {
    for (const id of JOBS) {
      const there = jobs.find(({ Id }) => Id === id)!['Audits'];
      expect(there.map(({ status }: { status: number }) => status)).toEqual(this.statuses[id]);
      const here = await TestBed.inject(JobsService).getBytarVEXId(id);
      expect(here!.auditCompletions.at(-1)?.status).toBe(this.statuses[id].at(-1));
    }
  }
}
