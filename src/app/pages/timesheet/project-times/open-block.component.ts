import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { CostCentreSelectionService } from '../../../components/cost-centre-selection/cost-centre-selection.service';
import { RateSelectComponent } from '../../../components/rate-select/rate-select.component';
import { TimeSelectionComponent } from '../../../components/time-entry/time-selection.component';
import { CostCentreTimesComponent } from './cost-centre-times.component';
import { ProjectTimesActions } from './project-times-actions.service';
import { WorkerNamesPipe } from './worker-names.pipe';

/** The block that the technician records or enters: its times, and what they are for. */
@Component({
  selector: 'open-block',
  templateUrl: './open-block.component.html',
  styleUrl: './open-block.component.scss',
  imports: [
    AnimateDirective,
    CostCentreTimesComponent,
    IonButton,
    IonCard,
    RateSelectComponent,
    TimeSelectionComponent,
    TranslatePipe,
    WorkerNamesPipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class OpenBlockComponent {
  protected readonly actions = inject(ProjectTimesActions);
  private readonly costCentreSelection = inject(CostCentreSelectionService);
  protected readonly times = inject(ProjectTimes);

  @Input({ required: true }) block!: ScheduleBlock;

  protected async openCcSelection(): Promise<void> {
    const ids = await this.costCentreSelection.select(this.times.projectInfo, this.block);
    if (ids) this.times.setCostCentres(this.block, ids);
  }
}
