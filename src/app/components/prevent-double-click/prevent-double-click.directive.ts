import { Directive, EventEmitter, Input, Output } from '@angular/core';
import { DOUBLE_TAP } from '../../base/basics/double-tap';

/** Runs `(throttledClick)` once for taps in quick succession, and keeps the taps from everything around the element. */
@Directive({ selector: '[appPreventDoubleClick]', host: { '(click)': 'onClick($event)' } })
export class PreventDoubleClickDirective {
  /** For how many milliseconds further taps are ignored. */
  @Input() throttleTime = DOUBLE_TAP;

  @Output() readonly throttledClick = new EventEmitter<Event>();

  private passedAt = -Infinity;

  protected onClick(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    if (event.timeStamp - this.passedAt < this.throttleTime) return;
    this.passedAt = event.timeStamp;
    this.throttledClick.emit(event);
  }
}
