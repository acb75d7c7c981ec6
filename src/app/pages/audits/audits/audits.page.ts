/*
 * Starts the way through the audits: it sorts the audits received into groups and opens the group
 * that the user picks. The groups are built once, when the page is created, and are then passed on
 * as objects. A submission moves audits between the lists of such a group, so on each entry this
 * page only works out anew whether anything is still required. Building the groups again from the
 * parameters would lose those moves.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AUDIT_BEFORE } from '../../../areas/audits/audit-completion';
import { AUDIT_TITLES, AuditGroup, AuditGroupParams, AuditsParams } from '../../../areas/audits/to-do-audit';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { sortedBy } from '../../../base/store/sorted-by';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';

/**
 * The type is compared with the auditType of the single audits. The order here is the order of the
 * groups on the page.
 */
const GROUPS = translatable([
  { type: 1, name: 'Safe work method statements' },
  { type: 2, name: 'Job safety analysis' },
  { type: 3, name: 'Quality assurance' },
]);

/** The audits of a cost centre before or after the work, in three groups. */
@Component({
  selector: 'audits-page',
  templateUrl: './audits.page.html',
  styleUrl: './audits.page.scss',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AuditsPage implements ViewWillEnter {
  protected readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);

  /**
   * Has to stay above the fields below: the title, the warning and sortAudits() all read it during
   * creation.
   */
  private readonly params = this.navParamsService.read<AuditsParams>();
  protected readonly pageTitle = AUDIT_TITLES[this.params.auditType];
  protected readonly warning =
    this.params.auditType === AUDIT_BEFORE
      ? translatable('You must complete the required pre-audits before starting work.')
      : translatable('You must complete the required post-audits before submitting.');
  /**
   * The groups with their required and optional audits. Once audits of a job are submitted, those that failed are
   * required, and those that passed are optional.
   */
  protected readonly groups = this.sortAudits();
  /**
   * Whether any group still has a required audit. It is false until the page is entered for the
   * first time.
   */
  protected isAuditRequired = false;

  ionViewWillEnter(): void {
    // Runs on each entry, so it also takes in changes made to the lists since the page was last
    // shown. A length of 0 counts as false.
    this.isAuditRequired = this.groups.some(({ required }) => required.length);
  }

  /**
   * Passes on the group itself and not a copy, together with the parameters this page received.
   */
  protected async openAudits(allGroupAudits: AuditGroup): Promise<void> {
    const params: AuditGroupParams = { ...this.params, allGroupAudits };
    // Set before navigating, because the group page reads it in its field initialisers.
    this.navParamsService.navParams = { ...params };
    await this.navController.navigateForward('/audit-group');
  }

  private sortAudits(): AuditGroup[] {
    // Sorted once before the split. Filtering keeps the order, so both lists of a group are in
    // order of position.
    const audits = sortedBy(this.params.audits, ['position']);
    return GROUPS.map(group => {
      // This auditType is the kind of audit, from 1 to 3 as in GROUPS. The one in the page
      // parameters tells before from after the work. An audit of another kind appears in no group.
      const ofGroup = audits.filter(({ auditType }) => auditType === group.type);
      return {
        ...group,
        required: ofGroup.filter(({ required }) => required),
        optional: ofGroup.filter(({ required }) => !required),
      };
    });
  }
}
