import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTimes } from '../../../areas/time/project-times.service';
import { Schedule } from '../../../areas/time/schedule';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { TimesForOthersOpenerService } from '../../../areas/time/times-for-others-opener.service';
import { DateFormatPipe } from '../../../components/date-format/date-format.pipe';
import { RateSelectComponent } from '../../../components/rate-select/rate-select.component';
import { BlockTimesComponent } from '../../../components/time-entry/block-times.component';
import { ProjectTimesActions } from './project-times-actions.service';
import { WorkerNamesPipe } from './worker-names.pipe';

/** A day's time on one cost centre, or on the activity. */
@Component({
  selector: 'schedule-card',
  templateUrl: './schedule-card.component.html',
  styleUrl: './schedule-card.component.scss',
  imports: [
    BlockTimesComponent,
    DateFormatPipe,
    IonButton,
    IonCard,
    IonIcon,
    RateSelectComponent,
    TranslatePipe,
    WorkerNamesPipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScheduleCardComponent {
  protected readonly actions = inject(ProjectTimesActions);
  protected readonly times = inject(ProjectTimes);
  protected readonly timesForOthers = inject(TimesForOthersOpenerService);

  @Input({ required: true }) schedule!: Schedule;

  /** Emits a block that the technician wants to discard. The page asks him first. */
  @Output() readonly discard = new EventEmitter<ScheduleBlock>();
}
