import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { ModalController } from '@ionic/angular/modal-controller';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { JobContactsComponent } from './job-contacts.component';

/** The window in which the technician says who signs for the customer. */
@Component({
  selector: 'page-jobcard-review-customer-selection-page',
  template: `
    <ion-header heading="Select customer" close="Cancel" />
    <ion-content>
      <job-contacts class="column" field="name" [projectInfo]="projectInfo">
        <ng-template let-contact>
          <ion-item button [detail]="false" (click)="modalController.dismiss(contact.name)">
            <ion-label class="ion-text-wrap">
              {{ contact.name }}
              @if (contact.position) {
                <p>{{ contact.position }}</p>
              }
            </ion-label>
          </ion-item>
        </ng-template>
      </job-contacts>
    </ion-content>
  `,
  imports: [IonContent, IonItem, IonLabel, JobContactsComponent, PageHeaderComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomerSelectionPage {
  protected readonly modalController = inject(ModalController);

  @Input({ required: true }) projectInfo!: ProjectTS;
}
