import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { CostCenterTime, ScheduleBlock } from '../../services/timesheet/schedule-block';

/** Divides the hours of a block among its cost centres, in steps of the company. */
@Component({
  selector: 'time-splitcostcentres',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SplitBarComponent {
  @Input() CostCentres: CostCenterTime[] = [];
  @Input() scheduleBlock?: ScheduleBlock;
  @Input() totalHours = 0;
  @Input() companyId: number | null = null;

  /** At the end of each drag; the entries hold their new hours. */
  @Output() readonly updateCCSplit = new EventEmitter<{ costCentres: CostCenterTime[] }>();
}
