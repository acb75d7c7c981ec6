import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonAccordion } from '@ionic/angular/ion-accordion';
import { IonAccordionGroup } from '@ionic/angular/ion-accordion-group';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { CustomerOverviewComponent } from '../../../components/customer-overview/customer-overview.component';
import { LocationOverviewComponent } from '../../../components/location-overview/location-overview.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';

/** Where a job or quote is, for whom, and what is to be done. */
@Component({
  selector: 'project-details',
  templateUrl: './project-details.component.html',
  styles: ':host { display: block; }',
  imports: [
    CustomerOverviewComponent,
    IonAccordion,
    IonAccordionGroup,
    IonItem,
    IonLabel,
    IonCard,
    IonListHeader,
    LocationOverviewComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ProjectDetailsComponent implements OnInit {
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) project!: ProjectTS;

  /** The descriptions of the whole job or quote, and then of each cost centre. */
  protected parts: { name: string; notes: string }[] = [];

  ngOnInit(): void {
    const name = this.translate.instant(this.project.isQuote ? 'Quote Description' : 'Job Description');
    this.parts = [{ name, notes: this.project.notes }, ...this.project.getCostCenters()];
  }
}
