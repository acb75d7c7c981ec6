/*
 * Collects the last two things an audit run needs: the other participants and the questions of the
 * selected audits. The people are loaded once when the page is created, while the questions are
 * loaded on each entry. Search and paging change only what is listed; the choice itself is a set
 * of ids that outlives both. next() joins the ids and the questions with the parameters received
 * and opens the audit page.
 */
import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AuditsService } from '../../../areas/audits/audits.service';
import { AUDIT_TITLES, AuditRunParams, AuditTechniciansParams, ChosenAudit } from '../../../areas/audits/to-do-audit';
import { TechnicianListsService } from '../../../areas/company/technician-lists.service';
import { TimesheetEmployee } from '../../../areas/company/timesheet-employee';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SearchFieldDirective } from '../../../components/search-field/search-field.directive';

/**
 * Number of people a list starts with, and the number that showMore() adds.
 */
const PAGE_SIZE = 30;

/** The length from which a search text counts. With a shorter one, the list shows everybody. */
const MIN_SEARCH_LENGTH = 3;

/** Asks who takes part in the audits besides the user, and reads the questions of the chosen audits. */
@Component({
  selector: 'audits-technicians-page',
  templateUrl: './audits-technicians.page.html',
  styleUrl: './audits-technicians.page.scss',
  imports: [
    IonButton,
    IonCheckbox,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSearchbar,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    SearchFieldDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AuditsTechniciansPage implements OnInit, ViewWillEnter {
  private readonly auditsService = inject(AuditsService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly technicianListsService = inject(TechnicianListsService);

  private readonly params = this.navParamsService.read<AuditTechniciansParams>();
  protected readonly pageTitle = AUDIT_TITLES[this.params.auditType];
  /**
   * Replaced on each entry and passed on by next(), so next() should run only once isReady is
   * true.
   */
  private audits: ChosenAudit[] = [];
  /** Audits that can't be done, because this device doesn't have their questions. */
  protected unreadable: ChosenAudit[] = [];
  /**
   * True once questions were found for all audits. One audit without questions is enough to keep
   * it false.
   */
  protected isReady = false;

  /**
   * "all" is the full list, "found" the part that matches the search, and "limit" the number of
   * people to show of it.
   */
  protected lists: { heading: string; all: TimesheetEmployee[]; found: TimesheetEmployee[]; limit: number }[] = [];
  /**
   * Holds ids and not list entries, so a choice stays when the search hides the person.
   */
  protected readonly selected = new Set<number>();

  async ngOnInit(): Promise<void> {
    const { projectInfo, departmentId } = this.params;
    // Without a department, 0 is passed as the cost centre.
    const filter = { companyId: projectInfo.companyId, setupCostCenterID: departmentId ?? 0 };
    try {
      const { employees, contractors } = await this.technicianListsService.getLists(filter);
      this.lists = [
        { heading: translatable('Employees'), all: employees, found: employees, limit: PAGE_SIZE },
        { heading: translatable('Contractors'), all: contractors, found: contractors, limit: PAGE_SIZE },
      ];
    } catch (error) {
      // The failure is only logged. The lists stay empty, and the audits can still be done without
      // further participants, because isReady doesn't depend on them.
      this.logService.err('ngOnInit() timesheetEmployeesService.get() ', error);
    }
  }

  /** Reads the questions again each time, so that they have no answers from audits that were broken off. */
  async ionViewWillEnter(): Promise<void> {
    // Set before the await, so that the old questions don't count as ready while the new ones
    // load. If loading fails, it stays false.
    this.isReady = false;
    this.audits = await this.auditsService.getAuditsQuestions(this.params.selectedAudits);
    // An empty question list is the sign that an audit can't be read.
    this.unreadable = this.audits.filter(({ questions }) => !questions.length);
    this.isReady = !this.unreadable.length;
  }

  /**
   * Applies one search text to both lists. Upper and lower case don't matter, and the text may
   * stand anywhere in the name: "ann" finds "Hannah". A text like " Jo " is trimmed to 2
   * characters and so finds everybody.
   */
  protected filterEmployees(text?: string | null): void {
    const term = (text ?? '').trim().toLowerCase();
    for (const list of this.lists) {
      list.found =
        term.length < MIN_SEARCH_LENGTH ? list.all : list.all.filter(({ name }) => name.toLowerCase().includes(term));
      // Once a search was made there is no limit any more, also after the text is cleared. Adding
      // a page to Infinity changes nothing.
      list.limit = Infinity;
    }
  }

  protected showMore(list: { limit: number }): void {
    // Changes the list entry in place, for example from 30 to 60.
    list.limit += PAGE_SIZE;
  }

  protected select({ tarVEXId }: TimesheetEmployee, isSelected: boolean): void {
    // The set ignores an id that is already in it, so a repeated event does no harm.
    if (isSelected) this.selected.add(tarVEXId!);
    else this.selected.delete(tarVEXId!);
  }

  protected async next(): Promise<void> {
    // Built from the full lists and not from the matches, so people hidden by the current search
    // are included. The ids follow the order of the lists, employees first, and not the order of
    // selection.
    const ids = this.lists.flatMap(({ all }) => all.map(({ tarVEXId }) => tarVEXId!));
    const params: AuditRunParams = {
      ...this.params,
      auditQuestions: this.audits,
      additionalEmployees: ids.filter(id => this.selected.has(id)),
    };
    // Set before navigating, because the audit page reads it while it is created.
    this.navParamsService.navParams = { ...params };
    await this.navController.navigateForward('/audit');
  }
}
