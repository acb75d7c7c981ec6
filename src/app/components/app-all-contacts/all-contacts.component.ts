import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectTS } from '../../areas/projects/project-ts';
import { SalesProject } from '../../areas/sales/sales-project';
import { translatable } from '../../base/basics/translatable';
import { ContactButtonsComponent } from '../contact-buttons/contact-buttons.component';
import { PageHeaderComponent } from '../page-header/page-header.component';

/** The contacts of a customer and his site, as the server sends them. */
export interface AllContacts {
  CustomerContacts?: ServerContact[] | null;
  SiteContacts?: ServerContact[] | null;
}

interface ServerContact {
  Name: string;
  Position: string;
  Phone: string;
  Mobile: string;
  Email: string;
}

/** The window that `AllContactsService` opens. */
@Component({
  selector: 'app-all-contacts',
  templateUrl: './all-contacts.component.html',
  imports: [
    ContactButtonsComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    PageHeaderComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AllContactsComponent implements OnInit {
  @Input({ required: true }) contacts!: AllContacts;
  @Input({ required: true }) project!: ProjectTS | SalesProject;

  protected lists: { title: string; none: string; contacts: ReturnType<typeof contactOf>[] }[] = [];

  ngOnInit(): void {
    const { CustomerContacts, SiteContacts } = this.contacts;
    this.lists = [
      {
        title: translatable('Customer contacts'),
        none: translatable('No customer contacts found.'),
        contacts: CustomerContacts?.map(contactOf) ?? [],
      },
      {
        title: translatable('Site contacts'),
        none: translatable('No site contacts found.'),
        contacts: SiteContacts?.map(contactOf) ?? [],
      },
    ];
  }
}

const contactOf = ({ Name: name, Position: position, Phone: phone, Mobile: mobile, Email: email }: ServerContact) => ({
  name,
  position,
  phone,
  mobile,
  email,
});
