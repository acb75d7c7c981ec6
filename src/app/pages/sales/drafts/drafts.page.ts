import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom, merge } from 'rxjs';
import { Draft, DraftsService } from '../../../areas/sales/drafts.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { UserService } from '../../../base/server/user.service';
import { AgendaCard, AgendaCardComponent } from '../../../components/agenda-card/agenda-card.component';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component';
import { NotificationBannerComponent } from '../../../components/notification-banner/notification-banner.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { AgendaAPIService } from '../../../shell/download/agenda-api.service';
import { AgendaService } from '../../../shell/download/agenda.service';

interface DraftRow extends Draft {
  card: AgendaCard;
  /**
   * Whether the draft can be deleted. A job or quote of today's agenda can't, because the technician would have nothing
   * to work on. It can if the office has deleted it.
   */
  isOkToDelete: boolean;
}

/** What was made or changed in Sales and not sent yet, by the day of the change. */
@Component({
  selector: 'page-drafts',
  templateUrl: './drafts.page.html',
  styleUrl: './drafts.page.scss',
  imports: [
    AgendaCardComponent,
    EmptyStateComponent,
    IonContent,
    IonIcon,
    NotificationBannerComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    TranslatePipe,
  ],
  providers: [DraftsService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DraftsPage implements OnInit {
  private readonly agendaAPI = inject(AgendaAPIService);
  private readonly agendaService = inject(AgendaService);
  private readonly alertService = inject(AlertService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly draftsService = inject(DraftsService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  protected days: { date: string; drafts: DraftRow[] }[] = [];
  protected isLoading = true;
  protected warning?: { title: string; message: string };

  /** The projects of today's agenda. */
  private agendaIds?: string[];
  private lastLoad = 0;

  constructor() {
    const { events } = inject(EventService);
    merge(events.EVENT_PROJECT_CREATED, events.EVENT_PROJECT_MODIFIED, events.EVENT_PROJECT_DELETED)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.loadDrafts());
    events.EVENT_AGENDA_MODIFIED.pipe(takeUntilDestroyed()).subscribe(ids => {
      this.agendaIds = ids.map(String);
      void this.loadDrafts();
    });
  }

  ngOnInit(): Promise<void> {
    return this.loadDrafts();
  }

  protected openDraft(draft: Draft): Promise<boolean> {
    this.projectsService.navParams = { projectInfo: draft };
    return this.navController.navigateForward('/job-quote');
  }

  protected async confirmDeleteDraft(draft: Draft): Promise<void> {
    await this.alertService.present({
      type: 'discard',
      title: this.translate.instant('Delete this draft?'),
      message: this.translate.instant(
        'The changes in this draft have not been sent to tarVEX. Are you sure you want to delete this draft?',
      ),
      proceedText: this.translate.instant('Yes'),
      proceedHandler: () => this.deleteDraft(draft),
    });
  }

  private async deleteDraft(draft: Draft): Promise<void> {
    try {
      await this.draftsService.deleteDraft(draft);
    } catch (error) {
      this.logService.err('deleteDraft() failed', error);
    }
    await this.loadDrafts();
    // If the server has the project, it is downloaded again as it is there.
    if (draft.createdOffline || !(await firstValueFrom(this.networkService.isOnline$))) return;
    await this.agendaAPI.downloadAgenda().catch(error => this.logService.err('A draft was not read anew.', error));
  }

  private async loadDrafts(): Promise<void> {
    const load = ++this.lastLoad;
    const report = (error: unknown) => {
      this.logService.err('loadDrafts() failed', error);
      return [];
    };
    this.agendaIds ??= await this.readAgenda().catch(report);
    const drafts = await this.draftsService.get().catch(report);
    const timeFormat = await this.userService.getTimeFormat();
    if (load !== this.lastLoad) return;
    this.days = [];
    for (const draft of drafts) {
      if (this.days.at(-1)?.date !== draft.date) this.days.push({ date: draft.date, drafts: [] });
      this.days.at(-1)!.drafts.push(this.createRow(draft, timeFormat));
    }
    this.warning = this.getWarning(drafts.length);
    this.isLoading = false;
  }

  private async readAgenda(): Promise<string[]> {
    const { scheduled, assigned } = await this.agendaService.getAgendaItems();
    return [...scheduled, ...assigned].map(({ project }) => project.id);
  }

  private createRow(draft: Draft, timeFormat: string): DraftRow {
    const { startTime, endTime, project, customerName: title, address, modified } = draft;
    const newText = project.isQuote ? translatable('New quote') : translatable('New job');
    return {
      ...draft,
      card: {
        time:
          startTime && [startTime, endTime].map(one => this.dateTimeService.formatTime(one, timeFormat)).join(' - '),
        reference: draft.createdOffline ? this.translate.instant(newText) : `${draft.type} #${draft.tarVEXId}`,
        title,
        address,
        note: `${this.translate.instant('Modified')} ${modified}`,
      },
      isOkToDelete: draft.createdOffline || project.isGone || !this.agendaIds?.includes(draft.id),
    };
  }

  private getWarning(count: number): { title: string; message: string } | undefined {
    if (this.draftsService.draftOverLimit) {
      return {
        title: this.translate.instant('There are too many drafts.'),
        message: this.translate.instant('You need to delete or send drafts to tarVEX in order to add more.'),
      };
    }
    if (!this.draftsService.CRITICAL_QTY_LIST.includes(count)) return undefined;
    return {
      title: this.translate.instant('Consider removing drafts'),
      message: this.translate.instant('The number of drafts is reaching the storage capacity of the module.'),
    };
  }
}
