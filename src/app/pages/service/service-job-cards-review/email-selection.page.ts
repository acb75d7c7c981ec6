import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { JobContact, JobContactsComponent } from './job-contacts.component';

/** The window in which the technician says who gets the job card. Only "Done" changes the recipients. */
@Component({
  selector: 'page-email-selection',
  templateUrl: './email-selection.page.html',
  imports: [IonButton, IonCheckbox, IonContent, IonItem, JobContactsComponent, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EmailSelectionPage {
  protected readonly modalController = inject(ModalController);

  @Input({ required: true }) projectInfo!: ProjectTS;
  @Input({ required: true }) emailAddressListSelected!: string[];

  /** The same address may belong to several contacts. */
  protected updateSelected({ email }: JobContact, isSelected: boolean): void {
    const others = this.emailAddressListSelected.filter(address => address !== email);
    this.emailAddressListSelected = isSelected ? [...others, email] : others;
  }
}
