import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { Once } from '../../base/basics/once';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { NOT_SAVED } from '../../base/queue/api-message-intake.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { copyOf } from '../../base/store/copy-of';
import { JobsService } from '../projects/jobs.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { QuotesService } from '../projects/quotes.service';
import { splitAtMidnight } from '../time/block-parts';
import { MissingProjectsService } from '../time/missing-projects.service';
import { RunningProjectService } from '../time/running-project.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { CardParams, OpenCard } from './open-card';
import { TimeTravelService } from './time-travel.service';

/** The open cards, one on top of the other. Their unsaved changes are kept for a restart. */
@Injectable({ providedIn: 'root' })
export class OpenCardsService {
  private readonly jobsService = inject(JobsService);
  private readonly logService = inject(LogService);
  private readonly missingProjects = inject(MissingProjectsService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly quotesService = inject(QuotesService);
  private readonly runningProjectService = inject(RunningProjectService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  private readonly once = new Once();
  private cards: OpenCard[] = [];

  constructor() {
    inject(EventService).events.SAVE_CHANGES.subscribe(() => {
      const { topmost } = this;
      // Pages above the card publish this event for other changes, too, or after its work is finished. So a hidden card
      // is only kept if it has changes.
      if (topmost?.isShown || topmost?.hasEdits) void this.keep(topmost);
      if (topmost?.isShown && topmost.projectInfo.isQuote) void this.storeQuote(topmost.projectInfo);
    });
    inject(MessageHandlersService).register(['stock-material'], {
      discarded: ({ entity }) => this.withdraw(entity!.entityObj as Schedule),
    });
  }

  /** The card that was opened last, even if other pages lie over it. */
  get topmost(): OpenCard | undefined {
    return this.cards.at(-1);
  }

  /** Opens a card for its page. If it has changes that were kept, it opens as it was left. */
  async openWith(params: CardParams): Promise<OpenCard> {
    const { projectInfo, costCenter, currentDate = formatDate(), tempData = {} } = params;
    const given = params.schedule ?? (await this.makeSchedule(projectInfo, currentDate, costCenter!.tarVEXId));
    const edited = await this.findEdited(given);
    const schedule = edited ?? (await this.getCurrent(given));
    schedule.draft = false;
    // Without a given block, the card takes the nearest planned one, so that work replaces its planned time from
    // wherever the card was opened.
    const scheduleBlockId = params.scheduleBlockId ?? schedule.getNearestPlan()?.id ?? null;
    return this.open({ projectInfo, schedule, currentDate, scheduleBlockId, tempData, hasEdits: !!edited });
  }

  /** The running recording, if it belongs to this card. */
  async getRunning({ schedule }: OpenCard): Promise<RunningBlock | null> {
    const running = await this.scheduleBlockTSService.getDbData();
    return running?.schedule && new Schedule(running.schedule).getKey() === schedule.getKey() ? running : null;
  }

  /**
   * Whether the cost centre of a card was deleted from its quote, and nothing was done on the card yet. The schedule of
   * a job may rightly name a cost centre that only its former quote had.
   */
  async isDeleted(card: OpenCard): Promise<boolean> {
    const { projectInfo, schedule, hasEdits } = card;
    const isKnown = !projectInfo.getCostCenters().length || !!projectInfo.getCostCenterById(schedule.associatedId);
    if (!projectInfo.isQuote || isKnown || hasEdits || schedule.jobcardBlocks.length) return false;
    return !(await this.getRunning(card));
  }

  /** Adds a card to the open ones. Its page must call `close` when it is destroyed. */
  open(opened: Omit<OpenCard, 'save'>): OpenCard {
    const card: OpenCard = {
      ...opened,
      save: () => this.once.take(`save ${card.schedule.getKey()}`, () => this.save(card)),
    };
    this.setCards([...this.cards, card]);
    return card;
  }

  close(card: OpenCard): void {
    this.setCards(this.cards.filter(other => other !== card));
  }

  /** Stores a quote whose sections or prices were changed on the server, and puts it into all its open cards. */
  async takeOver(changed: ProjectTS): Promise<void> {
    const quote = await this.quotesService.updateSections(changed).catch(error => {
      this.logService.err(`The changes of quote ${changed.tarVEXId} could not be stored`, error);
      return changed;
    });
    // Otherwise, open cards and the pages opened from them would bring back the old quote.
    for (const open of this.cards)
      if (open.projectInfo.isQuote && open.projectInfo.tarVEXId === quote.tarVEXId) open.projectInfo = quote;
    this.setCards(this.cards);
    this.navParamsService.navParams['projectInfo'] = quote;
  }

  /** The parameters that reopen the card that was changed last, if its changes weren't saved before a restart. */
  async getInterrupted(): Promise<CardParams | undefined> {
    const kept = await this.runningProjectService.get();
    if (!kept) return undefined;
    const { date: currentDate, scheduleBlockID: scheduleBlockId } = kept;
    const projectInfo = await this.missingProjects.getStored(kept.projectInfo);
    return { projectInfo, schedule: new Schedule(kept.schedule), currentDate, scheduleBlockId };
  }

  /** The kept schedule of a card that has unsaved changes and isn't open yet. */
  private async findEdited(given: Schedule): Promise<Schedule | undefined> {
    const isOpen = this.cards.some(({ schedule }) => schedule.getKey() === given.getKey());
    const kept = isOpen ? undefined : await this.runningProjectService.find(given);
    if (!kept) return undefined;
    const schedule = new Schedule(kept.schedule);
    // The app may have ended while it saved the card. Materials that are stored already must not be reported again.
    const stored = await this.getStored(schedule);
    if (stored) schedule.countAsReported(stored);
    for (const use of schedule.materialUsed) use.usedQty = Math.max(use.usedQty, use.enterpriseQty);
    return schedule;
  }

  /**
   * Keeps the time that is typed on the page of project times, over the topmost card. The card itself gets it with
   * "Done", or when that page is left.
   */
  async keepTimes(typed: ScheduleBlock | null): Promise<void> {
    const card = this.topmost;
    if (!card) return;
    const schedule = copyOf(card.schedule);
    if (typed?.isComplete())
      for (const part of splitAtMidnight(copyOf(typed)))
        this.schedulesService.addScheduleBlockToExistingSchedule(part, schedule, undefined, true);
    else if (!card.hasEdits && !schedule.draft) return this.forget(card);
    await this.keep({ ...card, schedule });
  }

  /** Called when a card has no unsaved changes any more, so that nothing of it comes back after a restart. */
  async forget(card: OpenCard): Promise<void> {
    card.hasEdits = false;
    await this.runningProjectService.forget(card.schedule);
  }

  /** Takes the card back to what is stored. */
  async discard(card: OpenCard): Promise<void> {
    card.tempData.assets = null;
    try {
      card.projectInfo =
        (await this.projectTables.for(card.projectInfo).reloadProjectFromDB(card.projectInfo)) ?? card.projectInfo;
    } catch (error) {
      this.logService.err(`discard() reloadProjectFromDB() projectID: ${card.projectInfo.tarVEXId}`, error);
    }
    const { date, associatedId } = card.schedule;
    const empty = await this.makeSchedule(card.projectInfo, date, associatedId!);
    card.schedule = await this.getCurrent(card.schedule, empty);
    await this.forget(card);
  }

  /**
   * The tables of jobs and quotes get the topmost open project of their kind. When the server gives new assets their
   * ids, they put them into that project, too.
   */
  private setCards(cards: OpenCard[]): void {
    this.cards = cards;
    for (const table of [this.jobsService, this.quotesService]) {
      const topmost = cards.findLast(({ projectInfo }) => this.projectTables.for(projectInfo) === table);
      Object.assign(table, { projectInfo: topmost?.projectInfo, tempData: topmost?.tempData });
    }
  }

  private async save(card: OpenCard): Promise<boolean> {
    const { projectInfo, schedule } = card;
    try {
      const hasTime = schedule.scheduleBlocks.length + schedule.jobcardBlocks.length > 0;
      // Recorded time that the technician has taken back isn't replaced by other time.
      if (!projectInfo.isQuote && !hasTime && !(await this.getStored(schedule))?.jobcardBlocks.length)
        await this.timeTravelService.addWork(projectInfo, schedule);
      const days = await this.timeTravelService.submitCard(projectInfo, schedule, !projectInfo.isQuote);
      // Another object, so that the page lists its materials anew.
      card.schedule = days.find(({ date }) => date === schedule.date) ?? schedule;
      card.schedule.draft = false;
      projectInfo.resetProjectAssetStatus();
      await this.scheduleBlockTSService
        .updateScheduleInfo(card.schedule)
        .catch(error => this.logService.err('The recording still has the travel of its card', error));
      await this.forget(card);
      return true;
    } catch (error) {
      this.logService.err(`Card ${schedule.getKey()} could not be saved`, error);
      const text = this.translate.instant(NOT_SAVED);
      await this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      // The card is kept again, so that what is queued by now isn't reported twice after a restart.
      await this.keep(card);
      return false;
    }
  }

  private async storeQuote(quote: ProjectTS): Promise<void> {
    try {
      await this.quotesService.changeStored({ filters: { tarVEXId: quote.tarVEXId! } }, stored =>
        Object.assign(stored, quote, { draft: stored.draft }),
      );
    } catch (error) {
      this.logService.err(`Quote ${quote.tarVEXId} could not be stored`, error);
    }
  }

  private makeSchedule(project: ProjectTS, date: string, costCenterId: number): Promise<Schedule> {
    return this.schedulesService.makeNewScheduleObject(date, costCenterId, project, false);
  }

  /**
   * The schedule as it is stored, together with the travel before work that still runs. That travel is stored only with
   * the recording.
   */
  private async getCurrent(schedule: Schedule, otherwise = schedule): Promise<Schedule> {
    const current = (await this.getStored(schedule)) ?? otherwise;
    for (const travel of await this.scheduleBlockTSService.getTravel(schedule))
      this.schedulesService.addScheduleBlockToExistingSchedule(travel, current);
    return current;
  }

  /**
   * Takes the materials of a discarded report out of its open card, because the server never gets them. The customer
   * has to sign anew.
   */
  private async withdraw(discarded: Schedule): Promise<void> {
    for (const card of this.cards.filter(({ schedule }) => schedule.getKey() === discarded.getKey())) {
      // Another object, so that the page lists its materials anew.
      card.schedule = Object.assign(copyOf(card.schedule), { clientSignature: null, techSignature: null });
      card.schedule.withdraw(discarded);
      card.projectInfo.needAgain(discarded);
    }
    await this.runningProjectService.withdraw(discarded);
  }

  /** Keeps a card for a restart, but without its signatures, which the review keeps itself. */
  private async keep({ currentDate, projectInfo, schedule, scheduleBlockId }: OpenCard): Promise<void> {
    const unsigned = { ...schedule, clientSignature: null, techSignature: null };
    try {
      await this.runningProjectService.keep({
        date: currentDate,
        projectInfo,
        schedule: unsigned,
        scheduleBlockID: scheduleBlockId,
      });
    } catch (error) {
      this.logService.err(`The edits of card ${schedule.getKey()} could not be kept`, error);
    }
  }

  private getStored({ date, projectId, associatedId, scheduleType }: Schedule): Promise<Schedule | undefined> {
    return this.schedulesDbService.get({ filters: { date, projectId, associatedId, scheduleType }, returnFirst: true });
  }
}
