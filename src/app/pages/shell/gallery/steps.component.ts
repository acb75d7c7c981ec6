import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton, IonCard, IonCardContent, IonIcon, IonItem, IonLabel, IonList } from '@ionic/angular';
import { AgendaCardComponent } from '../../../components/agenda-card/agenda-card.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { DiscardQuestionService } from '../../../services/timesheet/discard-question.service';

/** How the theme tells what comes next, what destroys and what warns. */
@Component({
  selector: 'gallery-steps',
  templateUrl: './steps.component.html',
  imports: [
    AgendaCardComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    PageHeaderComponent,
    PlaceholderRowsComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryStepsComponent {
  protected readonly discardQuestion = inject(DiscardQuestionService);

  protected areDetailsShown = false;

  protected readonly card = {
    time: '07:30 am - 09:30 am',
    reference: 'Job #1004',
    title: 'Ellen Walsh',
    work: 'Hot water system leaking',
    address: '8 Jacaranda Street, New Farm, QLD, 4005, Australia',
  };

  protected discard(): void {
    void this.discardQuestion.ask(() => {});
  }
}
