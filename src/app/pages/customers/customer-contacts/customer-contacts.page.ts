import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Customer } from '../../../areas/customers/customer';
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
  protected contacts: { label: string; value: string; scheme: 'tel:' | 'mailto:' }[] = [];

  ionViewWillEnter(): void {
    const { customer } = this.projectsService;
    if (!customer) this.logService.log('Customer not found');
    this.customerName = customer?.getFullName() ?? '';
    this.contacts = customer ? contactsOf(customer) : [];
  }
}

const contactsOf = ({ phone, mobile, altPhone, email, isCompany }: Customer): CustomerContactsPage['contacts'] => [
  { label: translatable('Phone:'), value: phone, scheme: 'tel:' },
  ...(isCompany ? [] : [{ label: translatable('Mobile:'), value: mobile, scheme: 'tel:' } as const]),
  ...(altPhone ? [{ label: translatable('Alt phone:'), value: altPhone, scheme: 'tel:' } as const] : []),
  { label: translatable('Email:'), value: email, scheme: 'mailto:' },
];
