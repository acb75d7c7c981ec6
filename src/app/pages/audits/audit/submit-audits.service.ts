/*
 * Submits the finished audits as a fixed series of steps and then sorts them into the required and
 * optional lists of their group. The answers go into the queue first, then the job gets its
 * completions, and only a passed submission also changes the mobile status and the project status.
 * A counter in the instance remembers the steps done, so a retry has to use the same instance and
 * the same status. The lists change only after all steps succeeded.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  AUDIT_BEFORE,
  AUDIT_STATUS_PASSED,
  POST_AUDIT_COMPLETED_STATUS_ID,
  PRE_AUDIT_COMPLETED_STATUS_ID,
} from '../../../areas/audits/audit-completion';
import { AuditFillingService } from '../../../areas/audits/audit-filling.service';
import { AuditRunParams, ToDoAudit } from '../../../areas/audits/to-do-audit';
import { MobileStatusName } from '../../../areas/company/mobile-status';
import { ProjectStatusService } from '../../../areas/company/project-status.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { GeoLocationService } from '../../../areas/time/geo-location.service';
import { LoadingService } from '../../../base/basics/loading.service';

/**
 * Submits the answers of the chosen audits. If a step fails, the next try goes on with it, so nothing is sent twice.
 */
@Injectable()
export class SubmitAuditsService {
  private readonly geoLocationService = inject(GeoLocationService);
  private readonly loadingService = inject(LoadingService);
  private readonly projectStatusService = inject(ProjectStatusService);
  private readonly run = inject(AuditFillingService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly translate = inject(TranslateService);

  /**
   * Index of the next step to run. After a full success it equals the number of steps, so another
   * call would run none.
   */
  private stepsTaken = 0;

  /** Whether the answers are in the queue, so that they reach the server whatever happens here. */
  get isQueued(): boolean {
    // Queueing the answers is the first step, so one step taken is enough.
    return this.stepsTaken > 0;
  }

  async submit(params: AuditRunParams, status: number): Promise<void> {
    const { projectInfo, schedule, allGroupAudits, auditQuestions, auditType } = params;
    const { associatedId, projectId } = schedule;
    const isBefore = auditType === AUDIT_BEFORE;
    const statusId = isBefore ? PRE_AUDIT_COMPLETED_STATUS_ID : POST_AUDIT_COMPLETED_STATUS_ID;
    const { PreAuditCompletedStatus, PostAuditCompletedStatus } = MobileStatusName;
    // Finding the position shows a loader of its own, so it comes before the one below.
    const position = (await this.geoLocationService.getGeoLocationSuccess(projectInfo.companyId)) ?? undefined;
    // Only defined here and run as the third step. It uses the position found in the current try,
    // not the one of an earlier try.
    const setStatus = () =>
      this.timeTravelService.updateMobileStatusLogs(
        projectInfo,
        associatedId,
        statusId,
        position,
        undefined,
        projectId,
      );
    await this.loadingService.present({ content: this.translate.instant('Submitting audits...') });
    try {
      // The steps are functions, so building the list starts nothing. Their order must stay the
      // same between tries, because stepsTaken is an index into it.
      const steps = [() => this.run.submitAudit(status), () => this.run.updateProjectAuditComplition()];
      // A passed submission has four steps, any other has two.
      if (status === AUDIT_STATUS_PASSED)
        steps.push(setStatus, () =>
          this.projectStatusService.updateProjectStatus(
            isBefore ? PreAuditCompletedStatus : PostAuditCompletedStatus,
            projectInfo,
          ),
        );
      // The counter rises only after a step has succeeded. If the second of four steps rejects, it
      // stays at 1, and the next try starts with that second step.
      for (; this.stepsTaken < steps.length; this.stepsTaken++) await steps[this.stepsTaken]();
    } finally {
      // Also runs when a step fails, so the loader doesn't stay on the screen. The error still
      // reaches the caller.
      await this.loadingService.dismiss();
    }
    // For quotes the lists stay as they are.
    if (projectInfo.isQuote) return;
    const { required, optional } = allGroupAudits;
    // Any result other than "fail", also null, counts as passed here. With 7 required and passed,
    // and 8 optional and failed, the lists end as required 8 and optional 7.
    for (const { id, result } of auditQuestions)
      if (result === 'fail') move(id, optional, required);
      else move(id, required, optional);
  }
}

/**
 * Changes both arrays in place, so whoever holds the group sees the new lists.
 */
function move(id: number, from: ToDoAudit[], to: ToDoAudit[]): void {
  const index = from.findIndex(({ tarVEXId }) => tarVEXId === id);
  // An audit that isn't in the source list is left alone, for example a failed one that was
  // required already.
  if (index >= 0) to.push(...from.splice(index, 1));
}
