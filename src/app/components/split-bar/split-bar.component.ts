import { PercentPipe } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  OnChanges,
  Output,
  inject,
} from '@angular/core';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { CostCenterTime, ScheduleBlock } from '../../areas/time/schedule-block';
import { SPLIT_BAR_COLOURS } from './cost-centre-colours';
import { dealSteps, formatHours, moveEdge, stepsAbove } from './time-shares';

/**
 * Divides the hours of a block among its cost centres, in the time steps of the company. It begins with an even
 * division, unless the block is divided already.
 */
@Component({
  selector: 'time-splitcostcentres',
  templateUrl: './split-bar.component.html',
  styleUrl: './split-bar.component.scss',
  imports: [PercentPipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SplitBarComponent implements OnChanges {
  private readonly bar = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly timesheetConfigService = inject(TimesheetConfigService);

  @Input() CostCentres: CostCenterTime[] = [];
  /** The block whose hours are divided. */
  @Input() scheduleBlock?: ScheduleBlock;
  @Input() totalHours = 0;
  @Input() companyId: number | null = null;

  /** An edge was dragged and let go. The entries of `CostCentres` hold their new hours. */
  @Output() readonly updateCCSplit = new EventEmitter<{ costCentres: CostCenterTime[] }>();

  protected readonly colours = SPLIT_BAR_COLOURS;
  protected steps: number[] = [];
  protected hours: string[] = [];
  /** The share whose lower edge is being dragged, and where that began. */
  protected held?: { share: number; startY: number; startEdge: number };

  /** The time step of the company, in minutes. */
  private step = 1;

  async ngOnChanges(): Promise<void> {
    this.step = (await this.timesheetConfigService.getTimeSteps(this.companyId)).step;
    const total = Math.floor((this.totalHours * 60) / this.step);
    // A cost centre that was just added has no hours yet, so the sum is no number.
    const known = this.CostCentres.map(({ hours = NaN }) => Math.round((hours * 60) / this.step));
    const isDivided = stepsAbove(known, known.length) === total;
    this.setSteps(isDivided ? known : dealSteps(total, known.length));
  }

  protected ccSplitStart(share: number, { clientY }: Touch): void {
    this.held = { share, startY: clientY, startEdge: stepsAbove(this.steps, share) };
  }

  /** Moves the edge by one step at most. If the finger was faster, the edge catches up at its next moves. */
  protected ccSplitDrag({ clientY }: Touch): void {
    const { share, startY, startEdge } = this.held!;
    const stepHeight = this.bar.clientHeight / stepsAbove(this.steps, this.steps.length);
    const wantedEdge = startEdge + Math.round((clientY - startY) / stepHeight);
    const edge = stepsAbove(this.steps, share);
    if (wantedEdge !== edge) this.setSteps(moveEdge(this.steps, share, wantedEdge > edge));
  }

  protected ccSplitEnd(): void {
    this.held = undefined;
    this.updateCCSplit.emit({ costCentres: this.CostCentres });
  }

  private setSteps(steps: number[]): void {
    this.steps = steps;
    this.CostCentres.forEach((entry, index) => (entry.hours = (steps[index] * this.step) / 60));
    this.hours = this.CostCentres.map(({ hours }) => formatHours(hours!));
  }
}
