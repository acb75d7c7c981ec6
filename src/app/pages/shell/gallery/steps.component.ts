import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { DiscardQuestionService } from '../../../areas/time/discard-question.service';
import { AgendaCardComponent } from '../../../components/agenda-card/agenda-card.component';
import { LoadFailureComponent } from '../../../components/load-failure/load-failure.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';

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
    LoadFailureComponent,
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
    void this.discardQuestion.ask();
  }
}
