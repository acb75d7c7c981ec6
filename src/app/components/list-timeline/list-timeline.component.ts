import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { ListTimelineItemComponent, TimelineItem } from './list-timeline-item.component';

/** The items of a day, under the heading that the page puts between the tags. */
@Component({
  selector: 'list-timeline',
  templateUrl: './list-timeline.component.html',
  styleUrl: './list-timeline.component.scss',
  imports: [ListTimelineItemComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListTimelineComponent<T extends TimelineItem> {
  @Input() items: T[] = [];
  @Input() moduleName: 'TS' | 'SA' | 'SE' = 'TS';
  @Input() currentDate!: string;

  @Output() readonly itemTapped = new EventEmitter<T>();
  @Output() readonly infoTapped = new EventEmitter<T>();
}
