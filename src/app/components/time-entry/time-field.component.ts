import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  OnInit,
  Output,
  SimpleChanges,
  inject,
} from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { TimeSelectionUtils } from '../../areas/time/time-selection-utils.service';
import { DateTimeService } from '../../base/basics/date-time.service';
import { translatable } from '../../base/basics/translatable';
import { UserService } from '../../base/server/user.service';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { TimePickerComponent } from './time-picker.component';

/** The start or the end of a block: a time of day, "HH:mm", that is chosen in a sheet. */
@Component({
  selector: 'app-time-modal',
  templateUrl: './time-field.component.html',
  styleUrl: './time-field.component.scss',
  imports: [PreventDoubleClickDirective],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeFieldComponent implements OnChanges, OnInit {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly modalController = inject(ModalController);
  private readonly timeSelectionUtils = inject(TimeSelectionUtils);
  private readonly userService = inject(UserService);

  @Input() title = '';
  @Input() initialiseTime: string | null = null;
  @Input() minuteValues = '';
  /** The start of the block, if this field is its end, which must be later. */
  @Input() minTime: string | null = null;
  @Input() disabled = false;
  /** A saved time keeps its minute even if the company no longer offers it. */
  @Input() isSaved = false;

  @Output() readonly newTimeSet = new EventEmitter<string>();
  @Output() readonly modalOpened = new EventEmitter<void>();
  /** The sheet has closed after "Done", and the page has taken the time over. */
  @Output() readonly modalClosed = new EventEmitter<void>(true);

  protected shownTime = '';
  private time: string | null = null;
  private timeFormat = 'HH:mm';
  /** The time with which the picker opens next. */
  private pickerTime: string | null = null;

  ngOnChanges({ initialiseTime, minTime }: SimpleChanges): void {
    // The page may have changed the start and the end together. The new end is then checked against the new start.
    if (initialiseTime) this.accept(this.initialiseTime || null);
    if (!minTime || minTime.firstChange) return;
    if (!this.time) this.pickerTime = null;
    else {
      this.accept(this.time);
      // Reports the end once the page has finished the change that led here, but before any other tap.
      queueMicrotask(() => this.newTimeSet.emit(this.time!));
    }
  }

  async ngOnInit(): Promise<void> {
    this.timeFormat = await this.userService.getTimeFormat();
    this.show();
  }

  /** Without a proposal, the picker opens with the time that it showed last. */
  async open(proposal?: string): Promise<void> {
    if (this.disabled) return;
    this.modalOpened.emit();
    const time = proposal ?? this.pickerTime ?? this.propose();
    const picker = await this.modalController.create({
      component: TimePickerComponent,
      componentProps: {
        title: this.title,
        time: this.isSaved ? time : this.offered(time),
        minuteValues: this.minuteValues,
      },
      cssClass: 'bottom-sheet',
    });
    const [going, gone] = [picker.onWillDismiss<string>(), picker.onDidDismiss()];
    await picker.present();
    const { data, role } = await going;
    if (!data) return;
    this.pickerTime = data;
    if (role !== 'done') return;
    this.accept(data);
    // Reports the time before the sheet has closed, because the technician may leave the block as soon as it has.
    this.newTimeSet.emit(this.time!);
    await gone;
    this.modalClosed.emit();
  }

  private accept(time: string | null): void {
    const isValid = !time || this.timeSelectionUtils.isTimeValid(this.minTime, time);
    if (!isValid && !this.disabled)
      void this.timeSelectionUtils.showToast(translatable('Stop time must be later than start time.'));
    this.time = isValid ? time : this.timeSelectionUtils.endAfter(this.minTime!);
    this.pickerTime = this.time;
    this.show();
  }

  private show(): void {
    this.shownTime = this.time ? this.dateTimeService.formatTime(this.time, this.timeFormat) : '- - : - -';
  }

  private propose(): string {
    const now = this.timeSelectionUtils.roundedNow();
    return !this.minTime || now > this.minTime ? now : this.timeSelectionUtils.endAfter(this.minTime);
  }

  private offered(time: string): string {
    const [hour, minute] = time.split(':');
    const earlier = this.minuteValues.split(',').filter(value => Number(value) <= Number(minute));
    return `${hour}:${earlier.at(-1)!.padStart(2, '0')}`;
  }
}
