import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { CostCenterTime, ScheduleBlock } from '../../../areas/time/schedule-block';
import { RateSelectComponent } from '../../../components/rate-select/rate-select.component';
import { COST_CENTRE_COLOURS } from '../../../components/split-bar/cost-centre-colours';
import { SplitBarComponent } from '../../../components/split-bar/split-bar.component';

/** The cost centres of a block with their rates and notes, and the bar that divides its time among them. */
@Component({
  selector: 'cost-centre-times',
  templateUrl: './cost-centre-times.component.html',
  styleUrl: './cost-centre-times.component.scss',
  imports: [IonButton, RateSelectComponent, SplitBarComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreTimesComponent {
  @Input({ required: true }) block!: ScheduleBlock;
  /** The `ProjectTimes` of the page. It is an input because a window can't inject it. */
  @Input({ required: true }) times!: ProjectTimes;

  @Output() readonly openWorkNotes = new EventEmitter<CostCenterTime>();

  protected readonly colours = COST_CENTRE_COLOURS;
}
