import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { AgendaItemTS } from '../../services/timesheet/agenda-item-ts';

/** The items of a day, one below the other, under the heading that the page puts inside. */
@Component({
  selector: 'list-timeline',
  template: '<ng-content />',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListTimelineComponent {
  @Input() items: AgendaItemTS[] = [];
  @Input() moduleName: 'TS' | 'SA' = 'TS';
  @Input() currentDate!: string;

  @Output() readonly itemTapped = new EventEmitter<AgendaItemTS>();
}
