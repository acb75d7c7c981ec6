import { ChangeDetectionStrategy, Component, Input, OnChanges, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ProjectContact, getCustomerContactDetails } from '../../areas/sales/project-contacts';
import { SalesProject } from '../../areas/sales/sales-project';
import { ContactInfoService } from '../app-contact-info/contact-info.service';
import { ContactButtonsComponent } from '../contact-buttons/contact-buttons.component';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

/** A card with the customer of a job or quote, and a button for everybody else who can be contacted. */
@Component({
  selector: 'customer-overview',
  templateUrl: './customer-overview.component.html',
  styleUrl: './customer-overview.component.scss',
  imports: [ContactButtonsComponent, IonButton, IonItem, IonLabel, IonList, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomerOverviewComponent implements OnChanges {
  private readonly agendaTSService = inject(AgendaTSService);
  protected readonly contactInfoService = inject(ContactInfoService);

  @Input({ required: true }) projectInfo!: ProjectTS | SalesProject;

  protected customer!: ProjectContact;

  ngOnChanges(): void {
    const { projectInfo: project } = this;
    this.customer =
      project instanceof SalesProject
        ? getCustomerContactDetails(project)
        : this.agendaTSService.getCustomerContactDetails(project);
  }
}
