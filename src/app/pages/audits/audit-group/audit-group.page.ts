/*
 * Lets the user tick audits of one group and hands the ticked ones to the technicians page. The
 * ticks are kept in the audit objects themselves, as their selected flag, and not in a list of
 * this page. Entering the page sets these flags to their defaults, the template changes them, and
 * next() collects them into the parameters of the following page.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AUDIT_TITLES, AuditGroupParams, AuditTechniciansParams, ToDoAudit } from '../../../areas/audits/to-do-audit';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { WindowService } from '../../../base/basics/window.service';
import { MessageComponent } from '../../../components/message/message.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** The technician picks the audits of a group that he does now. */
@Component({
  selector: 'audit-group-page',
  templateUrl: './audit-group.page.html',
  styleUrl: './audit-group.page.scss',
  imports: [
    IonButton,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    IonToggle,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AuditGroupPage implements ViewWillEnter {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly translate = inject(TranslateService);
  private readonly windowService = inject(WindowService);

  /**
   * Read while the page is created, and the fields below depend on it, so it has to stay above
   * them.
   */
  private readonly params = this.navParamsService.read<AuditGroupParams>();
  protected readonly group = this.params.allGroupAudits;
  protected readonly pageTitle = AUDIT_TITLES[this.params.auditType];
  /**
   * Both entries point to the arrays of the group and are no copies, so a tick made through them
   * is seen by getSelectedAudits().
   */
  protected readonly lists = [
    { heading: translatable('Required'), audits: this.group.required },
    { heading: translatable('Optional'), audits: this.group.optional },
  ];
  protected isRequiredOnly = false;

  /**
   * Ionic also calls this when the user comes back from a later page, so earlier ticks are
   * replaced by the defaults: required audits on, optional ones off.
   */
  ionViewWillEnter(): void {
    for (const audit of this.group.required) audit.selected = true;
    for (const audit of this.group.optional) audit.selected = false;
    // Turns the flag on if the group has required audits, but never off. With 2 required audits it
    // becomes true on each entry; with none it keeps its current value.
    this.isRequiredOnly ||= this.group.required.length > 0;
  }

  protected getSelectedAudits(): ToDoAudit[] {
    // Required audits come first, then optional ones. The array is new, but the audits in it are
    // the same objects.
    return [...this.group.required, ...this.group.optional].filter(({ selected }) => selected);
  }

  protected async openDescription({ description: message }: ToDoAudit): Promise<void> {
    await this.windowService.open(MessageComponent, { title: this.translate.instant('Description'), message });
  }

  protected async next(): Promise<void> {
    // The spread is shallow, so allGroupAudits goes on as the same object that this page holds.
    const params: AuditTechniciansParams = { ...this.params, selectedAudits: this.getSelectedAudits() };
    // Has to be set before navigating, because the next page reads its parameters while it is
    // created.
    this.navParamsService.navParams = { ...params };
    await this.navController.navigateForward('/audits-technicians');
  }
}
