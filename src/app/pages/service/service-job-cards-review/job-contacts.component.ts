import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, ContentChild, Input, OnInit, TemplateRef, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { ApiMessageErrorService } from '../../../base/server/api-message-error.service';
import { APIService } from '../../../base/server/api.service';

export interface JobContact {
  name: string;
  email: string;
  position: string;
}

interface ServerContacts {
  Contacts?: { Name: string; Email: string; Position: string }[] | null;
}

/**
 * A list of the job's contacts to choose from. The main ones are always there, all others need a signal. The template
 * in its content shows one contact.
 */
@Component({
  selector: 'job-contacts',
  templateUrl: './job-contacts.component.html',
  imports: [IonButton, IonItem, IonLabel, IonList, IonListHeader, IonSpinner, NgTemplateOutlet, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class JobContactsComponent implements OnInit {
  private readonly apiService = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  @Input({ required: true }) projectInfo!: ProjectTS;
  /** The field that a contact must have to be listed. */
  @Input({ required: true }) field!: 'name' | 'email';

  @ContentChild(TemplateRef) protected readonly row!: TemplateRef<{ $implicit: JobContact }>;

  protected primaryContacts: JobContact[] = [];
  protected allContacts: JobContact[] = [];
  protected isOnline = true;
  protected isLoading = false;

  ngOnInit(): Promise<void> {
    const { projectInfo: job, translate } = this;
    // One person may be several of these contacts, and is then listed several times.
    this.primaryContacts = [
      {
        name: job.siteContact,
        email: job.sitePrimaryContactEmail,
        position: job.sitePrimaryContactPosition || translate.instant('Site contact'),
      },
      {
        name: job.customerPrimaryContact,
        email: job.customerPrimaryContactEmail,
        position: job.customerPrimaryContactPosition || translate.instant('Customer contact'),
      },
      { name: job.customerName, email: job.customerEmail, position: translate.instant('Customer') },
    ].filter(contact => contact[this.field]);
    return this.retry();
  }

  protected async retry(): Promise<void> {
    this.isOnline = await firstValueFrom(this.networkService.isOnline$);
    if (!this.isOnline) return;
    this.isLoading = true;
    try {
      this.allContacts = await this.getAllContacts();
    } catch (error) {
      if (this.errors.isExpiredSession(error)) return;
      const failed = this.translate.instant('Customer contacts download failed : ');
      await this.toastService.presentToast(failed + this.errors.getReason(error), ToastOptions.untilClosed());
    } finally {
      this.isLoading = false;
    }
  }

  private async getAllContacts(): Promise<JobContact[]> {
    const { companyId, tarVEXId } = this.projectInfo;
    const query = `projectID=${tarVEXId}&isQuote=false&isAllContacts=false&module=SE`;
    const answer = await this.apiService.get<ServerContacts | null>(`companies/${companyId}/projectContacts/?${query}`);
    const contacts = answer?.Contacts ?? [];
    return contacts
      .map(({ Name: name, Email: email, Position: position }) => ({ name, email, position }))
      .filter(contact => contact[this.field]);
  }
}
