import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { TimeSpan } from './manual-time-entry.component';

/** The start and end of a saved block. Unlike a new one's, they follow what the page makes of them. */
@Component({
  selector: 'app-pt-manual-time-entry',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BlockTimesComponent {
  @Input() minuteValues = '';
  @Input() initialStartTime: string | null = null;
  @Input() initialEndTime: string | null = null;
  @Input() disabled = false;

  @Output() readonly newTime = new EventEmitter<TimeSpan>();
  @Output() readonly endTimeWasFocused = new EventEmitter<void>();
}
