import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';

/** Times of day, "HH:mm". An end of "00:00" is the end of the day. */
export interface TimeSpan {
  startTime: string | null;
  endTime: string | null;
}

/** The start and end of a new block. */
@Component({
  selector: 'app-manual-time-entry',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ManualTimeEntryComponent {
  /** The minutes that can be picked, as "0,15,30,45". */
  @Input() minuteValues = '';
  @Input() initialStartTime: string | null = null;
  @Input() initialEndTime: string | null = null;

  @Output() readonly newTime = new EventEmitter<TimeSpan>();
  /** The page asks whether that is meant. */
  @Output() readonly discardTimeBlock = new EventEmitter<void>();
}
