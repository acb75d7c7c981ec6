import { ChangeDetectionStrategy, Component, ViewChild, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { AgendaItemTS } from '../../../areas/agenda/agenda-item-ts';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { ListTimelineComponent } from '../../../components/list-timeline/list-timeline.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { DayAgendaComponent } from '../../agenda/day-agenda/day-agenda.component';

/** The technician's day, with the time to be recorded on each piece of work. */
@Component({
  selector: 'page-agenda-ts',
  templateUrl: './agenda-ts.page.html',
  imports: [
    DayAgendaComponent,
    IonButton,
    IonContent,
    IonFab,
    IonFabButton,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    ListTimelineComponent,
    PageHeaderComponent,
    SyncErrorIconComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AgendaTsPage {
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);

  @ViewChild(DayAgendaComponent, { static: true }) readonly day!: DayAgendaComponent;

  /** Opens the running recording, or a new time block if there is none. */
  async onNavigateScheduleBlock(): Promise<void> {
    await this.day.openRecording((await this.scheduleBlockTSService.getDbData()) ?? {});
  }

  protected openProject({ project: projectInfo, scheduleBlockId, schedule }: AgendaItemTS): Promise<void> {
    return this.day.openTimes({ projectInfo, scheduleBlockId, schedule, currentDate: this.day.currentDate });
  }
}
