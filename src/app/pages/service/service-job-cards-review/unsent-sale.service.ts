import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { PROJECT } from '../../../areas/sales/known-sale';
import { ProjectsService, isUnsent } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { translatable } from '../../../base/basics/translatable';
import { CANCEL, NextStepsService } from '../../../components/next-steps/next-steps.service';
import { ModuleNavigationService } from '../../../shell/session/module-navigation.service';

const UNSENT = translatable(
  'Your changes to #{{projectNo}} in Quote and Sales have not been sent to tarVEX. If you continue, they will not be included.',
);
const DRAFTS = translatable('Drafts');
const CONTINUE = translatable('Continue');

/**
 * Tells the technician about a draft in Sales before Service bills the job or shows the customer the quote. Both come
 * from the server, which doesn't know the draft.
 */
@Injectable({ providedIn: 'root' })
export class UnsentSaleService {
  private readonly moduleNavigation = inject(ModuleNavigationService);
  private readonly nextSteps = inject(NextStepsService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);

  /** False if the technician doesn't go on without his draft. He may have opened the drafts instead. */
  async canContinue({ isQuote, tarVEXId }: ProjectTS): Promise<boolean> {
    const drafts = await this.projectsService.get({ filters: { draft: true, isQuote, tarVEXId: tarVEXId! } });
    if (!drafts.some(isMissed)) return true;
    const text = this.translate.instant(UNSENT, { projectNo: tarVEXId });
    const step = await this.nextSteps.ask(text, [DRAFTS, CONTINUE, CANCEL], 'warning');
    if (step === DRAFTS) await this.moduleNavigation.openModule({ code: 'SA', address: '/tabs/drafts' });
    return step === CONTINUE;
  }
}

/**
 * Whether a draft has changes that belong on the bill or the quote. Notes don't. Nor does the type of an option, which
 * says whether the customer takes it from a quote: in Service, he chooses anew.
 */
function isMissed(draft: SalesProject): boolean {
  const notes = draft.known?.[PROJECT]?.fields['Notes'];
  for (const option of draft.getProjectCostCenters()) option.type = draft.known?.[option.id]?.fields['Type'];
  return isUnsent(Object.assign(draft, { notes }));
}
