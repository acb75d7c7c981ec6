import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTS } from '../../areas/projects/project-ts';
import { ProjectContact } from '../../areas/sales/project-contacts';
import { SalesProject } from '../../areas/sales/sales-project';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { CommonService } from '../../base/server/common.service';
import { AllContactsService } from '../app-all-contacts/all-contacts.service';
import { ContactButtonsComponent } from '../contact-buttons/contact-buttons.component';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

interface ProjectContacts {
  siteContact: ProjectContact;
  customerContact: ProjectContact;
  primaryContact: ProjectContact;
  /** A job or quote of Sales has no project manager. */
  projectManagerContact?: ProjectContact;
  salesPersonContact: ProjectContact;
}

/** The contacts of a job or quote. `ContactInfoService` shows them. */
@Component({
  selector: 'app-contact-info',
  templateUrl: './contact-info.component.html',
  imports: [
    ContactButtonsComponent,
    IonButton,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    PreventDoubleClickDirective,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ContactInfoComponent implements OnInit {
  private readonly allContactsService = inject(AllContactsService);
  private readonly commonService = inject(CommonService);
  private readonly logService = inject(LogService);

  @Input({ required: true }) contacts!: ProjectContacts;
  @Input({ required: true }) projectInfo!: ProjectTS | SalesProject;

  protected rows: { title: string; contact: ProjectContact }[] = [];
  protected hasAllContacts = false;

  async ngOnInit(): Promise<void> {
    const { siteContact, customerContact, primaryContact, projectManagerContact, salesPersonContact } = this.contacts;
    const { isQuote } = this.projectInfo;
    this.rows = [
      { title: translatable('Site contact'), contact: siteContact },
      { title: translatable('Customer contact'), contact: customerContact },
      { title: isQuote ? translatable('Quote contact') : translatable('Job contact'), contact: primaryContact },
      isQuote || !projectManagerContact
        ? { title: translatable('Salesperson'), contact: salesPersonContact }
        : { title: translatable('Project manager'), contact: projectManagerContact },
    ].filter(({ contact: { name, phone, mobile, email } }) => name || phone || mobile || email);
    this.hasAllContacts = await this.commonService.isMobileAPIVersionGTE('6.0');
  }

  protected downloadAllContacts(): void {
    this.allContactsService
      .downloadAllContacts(this.projectInfo)
      .catch(error => this.logService.err('downloadAllContacts() failed.', error));
  }
}
