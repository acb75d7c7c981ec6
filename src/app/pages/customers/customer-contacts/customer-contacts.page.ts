import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Customer } from '../../../areas/customers/customer';
import { withoutBlanks } from '../../../areas/projects/contact-actions';
import { ProjectsService } from '../../../areas/sales/project.service';
import { LogService } from '../../../base/basics/log.service';
import { translatable } from '../../../base/basics/translatable';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** How to reach the customer of the project that is being worked on in Sales. */
@Component({
  selector: 'page-customer-contacts',
  templateUrl: './customer-contacts.page.html',
  imports: [IonContent, IonItem, IonLabel, IonList, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomerContactsPage implements ViewWillEnter {
  private readonly logService = inject(LogService);
  private readonly projectsService = inject(ProjectsService);

  protected customerName = '';
  protected contacts: { label: string; value: string; link: string }[] = [];

  ionViewWillEnter(): void {
    const { customer } = this.projectsService;
    if (!customer) this.logService.log('Customer not found');
    this.customerName = customer?.getFullName() ?? '';
    this.contacts = contactsOf(customer ?? new Customer());
  }
}

const contactsOf = ({ phone, mobile, altPhone, email, isCompany }: Customer): CustomerContactsPage['contacts'] => [
  { label: translatable('Phone:'), value: phone, link: call(phone) },
  ...(isCompany ? [] : [{ label: translatable('Mobile:'), value: mobile, link: call(mobile) }]),
  ...(altPhone ? [{ label: translatable('Alt phone:'), value: altPhone, link: call(altPhone) }] : []),
  { label: translatable('Email:'), value: email, link: `mailto:${email}` },
];

const call = (number: string) => `tel:${withoutBlanks(number)}`;
