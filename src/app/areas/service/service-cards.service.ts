import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { AUDIT_AFTER, AUDIT_BEFORE } from '../audits/audit-completion';
import type { ToDoAudit } from '../audits/to-do-audit';
import { ProjectTS } from '../projects/project-ts';
import type { CardParams, OpenCard, OverviewParams, ReviewParams } from './open-card';

/** Opens jobs and quotes in Service. */
@Injectable({ providedIn: 'root' })
export class ServiceCardsService {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** Opens the card if there is one cost centre, or the overview if there are several. */
  async open(project: ProjectTS, currentDate: string | undefined, costCenterIds: number[]): Promise<void> {
    const [id, ...others] = costCenterIds;
    if (!id) return this.toastService.presentToast(this.translate.instant('There is no available cost centre.'));
    await this.navController.navigateForward(
      others.length
        ? this.toOverview({ project, currentDate })
        : this.toCard({ projectInfo: project, currentDate, costCenter: project.getCostCenterById(id) }),
    );
  }

  /**
   * Prepares the page of a card and gives its address, to which the caller navigates. `toOverview` and `toReview` do
   * the same for their pages.
   */
  toCard(params: CardParams): string {
    const { projectInfo, schedule, costCenter } = params;
    return this.prepare(
      `/service-${kindOf(projectInfo)}-cards/${schedule?.associatedId ?? costCenter?.tarVEXId}`,
      params,
    );
  }

  toOverview(params: OverviewParams): string {
    return this.prepare(`/service-${kindOf(params.projectInfo ?? params.project)}-overview`, params);
  }

  toReview(params: ReviewParams): string {
    return this.prepare(reviewOf(params.servicejobCard.projectInfo), params);
  }

  /** The address of an open card, for pages that go back to it. */
  getAddress({ projectInfo, schedule }: OpenCard): string {
    return `/service-${kindOf(projectInfo)}-cards/${schedule.associatedId}`;
  }

  /** Prepares the page of audits that are due before the work. */
  toPreAudits(card: OpenCard, audits: ToDoAudit[]): string {
    return this.toAudits(card, { page: this.getAddress(card), auditType: AUDIT_BEFORE, audits });
  }

  /** Prepares the page of audits that are due after the work. It goes back to the review of the card. */
  toPostAudits(card: OpenCard, audits: ToDoAudit[]): string {
    return this.toAudits(card, { page: reviewOf(card.projectInfo), auditType: AUDIT_AFTER, audits });
  }

  private toAudits({ projectInfo, schedule, currentDate }: OpenCard, params: object): string {
    const departmentId = projectInfo.getCostCenterDepartmentID(schedule.associatedId);
    // The present parameters are kept, because the pages beneath still read them after the audits.
    const { navParams } = this.navParamsService;
    return this.prepare('/audits', { ...navParams, ...params, departmentId, projectInfo, schedule, currentDate });
  }

  private prepare(address: string, params: object): string {
    this.navParamsService.navParams = { ...params };
    return address;
  }
}

const reviewOf = ({ isQuote }: ProjectTS) => (isQuote ? '/service-quote-card-review' : '/service-job-cards-review');
const kindOf = (project?: ProjectTS) => (project?.isQuote ? 'quote' : 'job');
