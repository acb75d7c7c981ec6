import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { TranslateService } from '@ngx-translate/core';
import { AgendaItemTS } from '../../../areas/agenda/agenda-item-ts';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { MissingProjectsService } from '../../../areas/time/missing-projects.service';
import { SCHEDULE_ACTIVITY } from '../../../areas/time/schedule';
import { formatDate } from '../../../base/basics/dates';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { UserError } from '../../../base/basics/user-error';
import { CommonService } from '../../../base/server/common.service';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';

/** Opens what the agenda lists on a day. */
@Injectable({ providedIn: 'root' })
export class WorkOpenerService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly agendaRefreshService = inject(AgendaRefreshService);
  private readonly commonService = inject(CommonService);
  private readonly logService = inject(LogService);
  private readonly missingProjects = inject(MissingProjectsService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /**
   * Prepares the page of a piece of work, and gives its address. Undefined if the page can't be opened, or if the
   * technician has chosen no day for it.
   */
  async prepare(work: AgendaItemTS, date: string, isDayAsked: boolean): Promise<string | undefined> {
    // Until the agenda shows again, no refresh may change what is open. One that is already writing stops after its
    // next step.
    this.agendaRefreshService.isAnyJobCardOpened = true;
    const address = (await this.isWritten())
      ? await this.getAddress(work, date, isDayAsked).catch(error => this.tellFailure(error))
      : await this.toastService.presentToast(this.translate.instant('Updating schedule info, please wait.'));
    if (!address) this.agendaRefreshService.isAnyJobCardOpened = false;
    return address || undefined;
  }

  private async isWritten(): Promise<boolean> {
    for (let waits = 0; this.agendaRefreshService.updatingInfo && waits < 10; waits++)
      await this.commonService.sleep(100);
    return !this.agendaRefreshService.updatingInfo;
  }

  private async getAddress(
    { project: listed, schedule, scheduleBlockId }: AgendaItemTS,
    date: string,
    isDayAsked: boolean,
  ): Promise<string | undefined> {
    if (schedule?.scheduleType === SCHEDULE_ACTIVITY)
      return this.timeTravelService.openProject(listed, schedule, null, date);
    const isAsked = isDayAsked && date !== formatDate();
    const day = isAsked ? await this.chooseDay(listed.isQuote, date) : date;
    if (!day) return undefined;
    const project = schedule ? await this.missingProjects.complete(listed) : listed;
    if (isAsked) this.timeTravelService.isOpenToday = day !== date;
    const costCenter = day !== date && schedule && project.getCostCenterById(schedule.associatedId);
    return costCenter
      ? this.serviceCards.toCard({ projectInfo: project, costCenter, currentDate: day })
      : this.timeTravelService.openProject(project, day === date ? schedule : null, scheduleBlockId ?? null, day);
  }

  private async chooseDay(isQuote: boolean, date: string): Promise<string | undefined> {
    const day = formatDate(date, 'DD MMM YYYY');
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      header: this.translate.instant(isQuote ? 'Open quote for...' : 'Open job for...'),
      buttons: [
        { text: this.translate.instant('Today'), data: formatDate(), htmlAttributes: { 'data-testid': 'Today' } },
        { text: day, data: date, htmlAttributes: { 'data-testid': day } },
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    return (await sheet.onDidDismiss<string>()).data;
  }

  private async tellFailure(error: unknown): Promise<undefined> {
    this.logService.err('The work could not be opened', error);
    const isExplained = error instanceof UserError;
    const text = isExplained ? error.message : translatable('This could not be opened. Please try again.');
    await this.toastService.presentToast(this.translate.instant(text), new ToastOptions(!isExplained, 'bottom'));
  }
}
