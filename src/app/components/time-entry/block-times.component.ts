import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  Output,
  SimpleChanges,
  ViewChild,
  inject,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { TimeSelectionUtils } from '../../areas/time/time-selection-utils.service';
import type { TimeSpan } from './manual-time-entry.component';
import { TimeFieldComponent } from './time-field.component';

/** The start and end of a block. If the page changes them, the fields show that. */
@Component({
  selector: 'app-pt-manual-time-entry',
  templateUrl: './block-times.component.html',
  styleUrl: './block-times.component.scss',
  imports: [TimeFieldComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BlockTimesComponent implements OnChanges {
  private readonly timeSelectionUtils = inject(TimeSelectionUtils);

  @Input() minuteValues = '';
  @Input() initialStartTime: string | null = null;
  @Input() initialEndTime: string | null = null;
  @Input() disabled = false;
  @Input() isNew = false;
  /** Whether the block was recorded over midnight. An end that isn't after the start is then on the next day. */
  @Input() isOvernight = false;

  /** The start and the end. Also emitted after the page has changed the start, because the end may have had to move. */
  @Output() readonly newTime = new EventEmitter<TimeSpan>();
  @Output() readonly endTimeWasFocused = new EventEmitter<void>();

  @ViewChild('end') private readonly endField!: TimeFieldComponent;

  protected startTime: string | null = null;
  protected endTime: string | null = null;

  ngOnChanges({ initialStartTime, initialEndTime }: SimpleChanges): void {
    if (initialStartTime) this.startTime = this.initialStartTime || null;
    if (initialEndTime) this.endTime = this.initialEndTime || null;
  }

  protected setStartTime(time: string): void {
    const isMoved = time !== this.startTime;
    this.startTime = time;
    // If the end is on the same day, its field first checks it against the new start. Then both times are reported.
    if (!this.endTime || (isMoved && this.isOvernight)) this.tell();
  }

  /** Opens the sheet for a missing end, once that of the start has closed. */
  protected askForEnd(): void {
    if (!this.endTime) void this.endField.open(this.timeSelectionUtils.endAfter(this.startTime!));
  }

  protected setEndTime(time: string): void {
    this.endTime = time;
    this.tell();
  }

  private tell(): void {
    this.newTime.emit({ startTime: this.startTime, endTime: this.endTime });
  }
}
