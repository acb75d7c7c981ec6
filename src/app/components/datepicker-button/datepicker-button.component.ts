import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  EventEmitter,
  Input,
  Output,
  ViewChild,
  inject,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { TranslatePipe } from '@ngx-translate/core';
import { DateTimeService } from '../../base/basics/date-time.service';

export interface DateChange {
  /** The new date as `DD MMM YYYY`, or null when it was cleared. */
  dateChange: string | null;
  clear?: true;
}

/** A date as a button, which opens a calendar to pick another one. */
@Component({
  selector: 'app-datepicker-button',
  templateUrl: './datepicker-button.component.html',
  styleUrl: './datepicker-button.component.scss',
  imports: [IonButton, IonDatetime, IonIcon, IonModal, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DatepickerButtonComponent {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly changes = inject(ChangeDetectorRef);

  /** The date that shows, as `DD MMM YYYY`. */
  @Input() currentDate?: string | null;
  /** The first and the last day to pick, as `YYYY-MM-DD`. */
  @Input() fromDate?: string | null;
  @Input() toDate?: string | null;
  @Input() disabled = false;
  @Input() showArrow = true;
  @Input() showCalendarButton = false;
  @Input() showClearButton = false;
  @Input() showTodayButton = true;
  /** A colour of the theme, such as `light` on a dark bar. */
  @Input() textColor?: string;

  @Output() readonly updateCurrentDate = new EventEmitter<DateChange>();

  @ViewChild(IonModal) protected readonly dialog!: IonModal;

  protected readonly labels = this.dateTimeService.getDatePickerSettings();
  /** What the calendar shows, as `YYYY-MM-DD`. */
  protected shown = { today: '', date: '', min: '', max: '' };

  /**
   * Shows a date. A page that refuses a picked one needs this: its own date has not changed, so Angular would not set
   * `currentDate` again.
   */
  updateDate(date: string | null): void {
    this.currentDate = date;
  }

  async openDatePicker(): Promise<void> {
    this.shown = {
      today: this.dateTimeService.today(),
      date: this.currentDate ? this.dateTimeService.convertToDBdateFormat(this.currentDate) : '',
      min: this.fromDate || '1930-01-01',
      max: this.toDate || '2060-12-31',
    };
    this.changes.detectChanges();
    await this.dialog.present();
  }

  clearPicker(): void {
    this.currentDate = null;
    this.updateCurrentDate.emit({ dateChange: null, clear: true });
  }

  protected async pick(date: string): Promise<void> {
    // Of two quick taps, only the first closes the calendar and counts.
    if (!(await this.dialog.dismiss())) return;
    this.currentDate = this.dateTimeService.formatDatePicker(date);
    this.updateCurrentDate.emit({ dateChange: this.currentDate });
  }

  /**
   * Picks the day that was tapped. The calendar also reports each turn of the wheels for month and year, which only
   * leads to another month.
   */
  protected async pickDay({ target, detail }: Event & { detail: { value?: unknown } }): Promise<void> {
    const isTurningWheels = (target as Element).classList.contains('show-month-and-year');
    if (!isTurningWheels) await this.pick(detail.value as string);
  }
}
