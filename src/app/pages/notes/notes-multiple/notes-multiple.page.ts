import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Schedule } from '../../../areas/time/schedule';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';

/** All notes that matter for one schedule of a job or quote, the first of them open. */
@Component({
  selector: 'page-notes-multiple',
  templateUrl: './notes-multiple.page.html',
  styleUrl: './notes-multiple.page.scss',
  imports: [
    AnimateDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class NotesMultiplePage implements ViewWillEnter {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);

  private readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  private readonly schedule = this.navParamsService.get<Schedule>('schedule');
  private readonly page = this.navParamsService.get<string>('page');

  protected sections: { title: string; note: string | null }[] = [];
  /** The title of the open note. */
  protected openNote?: string;

  ionViewWillEnter(): void {
    const { projectInfo: project, schedule } = this;
    this.sections = [
      { title: project.isQuote ? translatable('Quote notes') : translatable('Job notes'), note: project.jobNotes },
      { title: translatable('Cost centre notes'), note: project.getCostCenterNote(schedule.associatedId, true) },
      { title: translatable('Customer notes'), note: project.customerNotes },
      { title: translatable('Site notes'), note: project.siteNotes },
      { title: translatable('Schedule notes'), note: schedule.scheduleNotes },
    ];
    this.openNote = this.sections.find(({ note }) => note)?.title;
  }

  protected async done(): Promise<void> {
    await this.navController.navigateBack(this.page);
  }
}
