import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { ProjectTS } from '../../services/projects/project-ts';
import { ScheduleBlock } from '../../services/timesheet/schedule-block';

/** Times as "YYYY-MM-DD HH:mm", null where there is none yet. */
export interface EnteredTimes {
  currentDate: string;
  startTime: string | null;
  endTime: string | null;
}

/** Records the time of a block, or has it entered. The page puts it into the block. */
@Component({
  selector: 'timeselection',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeSelectionComponent {
  @Input() projectInfo?: ProjectTS | null;
  /** False in Service. */
  @Input() isTimesheet = true;
  @Input() scheduleBlock?: ScheduleBlock | null;
  @Input() currentDate!: string;
  @Input() isActivity = false;
  @Input() startAuotmaticRecording = false;
  @Input() endAuotmaticRecording = false;

  /** For a project. */
  @Output() readonly saveTimes = new EventEmitter<EnteredTimes & { projectTimeHasEdits: boolean }>();
  /** While there is no project yet. */
  @Output() readonly createNewSchedule = new EventEmitter<EnteredTimes>();
  @Output() readonly deleteTimeBlock = new EventEmitter<void>();
  /** A recording starts by itself: the page saves what is open and opens a new block for it. */
  @Output() readonly ProcessScheduleBlock = new EventEmitter<void>();
  @Output() readonly newTimeBlock = new EventEmitter<void>();
}
