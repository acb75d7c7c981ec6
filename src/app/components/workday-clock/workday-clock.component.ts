import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ClockOnOffService } from '../../areas/time/clock-on-off.service';
import { CLOCK_OFF, CLOCK_ON, ClockStatus, UNDO_CLOCK_OFF } from '../../areas/time/clock-record';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { AnimateDirective } from '../animate/animate.directive';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

/** Clocks the working day on and off, with buttons above and below the agenda that stands between the tags. */
@Component({
  selector: 'workday-clock',
  templateUrl: './workday-clock.component.html',
  styleUrl: './workday-clock.component.scss',
  imports: [AnimateDirective, IonButton, IonIcon, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class WorkdayClockComponent {
  private readonly clockOnOffService = inject(ClockOnOffService);
  private readonly content = inject(IonContent);
  private readonly logService = inject(LogService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** The address to which the warning about gaps leads back. */
  @Input({ required: true }) page!: string;
  /** The name of the module, for the log. */
  @Input({ required: true }) moduleName!: string;

  protected readonly CLOCK_ON = CLOCK_ON;
  protected readonly CLOCK_OFF = CLOCK_OFF;
  protected readonly UNDO_CLOCK_OFF = UNDO_CLOCK_OFF;

  /** What the clock offers. On any day but today this is 0, and it offers nothing. */
  protected status: ClockStatus | 0 = 0;
  protected clockoffTimeDisplayLabel = '';
  protected endTimeHrs = 0;
  protected totalWorkDay = '';
  protected hideClose = false;
  private date?: string;

  /**
   * Shows what the clock offers on a day. The page calls this whenever it loads the agenda, also after every change of
   * the clock.
   */
  async checkClockOnOffStatus(date: string): Promise<void> {
    this.date = date;
    const status = await this.clockOnOffService.setupClock(date);
    // Another day was chosen while this one was read.
    if (date !== this.date) return;
    if (status >= UNDO_CLOCK_OFF) {
      const { startTimeClockOn, endTimeClockOff, recordedHrs } = (await this.clockOnOffService.getExistingUserData())!;
      this.clockoffTimeDisplayLabel = this.clockOnOffService.convertAmPmTime(endTimeClockOff!.slice(11, 16));
      this.endTimeHrs = Math.round((recordedHrs ?? 0) * 100) / 100;
      this.totalWorkDay = this.clockOnOffService.getTimeDiff(endTimeClockOff, startTimeClockOn).duration ?? '0:00:00';
    }
    // "Clock off" is below the agenda and its result shows above, so the page scrolls up.
    if (status !== this.status) void this.content.scrollToTop(300);
    this.status = status;
  }

  protected onStartRecording(): Promise<void> {
    return this.take('Clock on', async () => {
      await this.clockOnOffService.clockOn();
      const time = (await this.clockOnOffService.getstartTimeClockOn()).slice(11, 16);
      const text = `${this.translate.instant('Clocked on')}: ${this.clockOnOffService.convertAmPmTime(time)}`;
      await this.toastService.presentToast(text);
    });
  }

  protected onStopRecording(): Promise<void> {
    return this.take('Clock off', () => this.clockOnOffService.presentClockOffWarning(this.page));
  }

  protected onUndoClockOff(): Promise<void> {
    return this.take('Undo clock off', () => this.clockOnOffService.undoClockOff());
  }

  /**
   * Clocks on or off, or undoes a clock-off. If that is refused, the service tells the technician why, and the clock
   * stays as it is.
   */
  private async take(step: string, work: () => Promise<void>): Promise<void> {
    this.logService.log(`${step} in ${this.moduleName} module`);
    await work().catch(error => this.logService.err(`${step} failed`, error));
  }
}
