import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { ProjectTS } from '../../services/projects/project-ts';
import { Schedule } from '../../services/timesheet/schedule';

/** The time of one schedule, on job cards, quote cards and their reviews. */
@Component({
  selector: 'recorded-times',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RecordedTimesComponent {
  @Input() schedule?: Schedule | null;
  @Input() projectInfo?: ProjectTS | null;
  @Input() currentDate?: string;
  /** The summary of a review. */
  @Input() isDisplayDuration = false;
  @Input() isOnSite = false;
  /** Recorded time alone. */
  @Input() submitRunningBlock = false;
  @Input() hideWhenEmpty = false;
  /** Counts up when the page has changed the schedule's time. */
  @Input() reloadComponent = 0;
  @Input() showTimesForOthers = false;
}
