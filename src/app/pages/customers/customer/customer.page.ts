import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectsService } from '../../../areas/sales/project.service';
import { translatable } from '../../../base/basics/translatable';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** Shows a customer, to be added to a new job or quote, or to be taken out of it. */
@Component({
  selector: 'page-customer',
  templateUrl: './customer.page.html',
  imports: [IonButton, IonContent, IonIcon, IonItem, IonLabel, IonList, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomerPage {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);

  /** The parameters of this page. They are read now, because the next page replaces them. */
  private readonly params = this.projectsService.navParams;

  protected readonly isRemoving = this.params.pageAction === 'removeCustomer';
  protected readonly customer = this.params.customer!;
  /** Whether the customer can be corrected: the server doesn't know him yet, and may have refused him. */
  protected readonly isCorrectable = this.isRemoving && !this.customer.tarVEXId;
  protected readonly details = translatable([
    { label: 'Street address', value: this.customer.addressDetails.getFullAddress() },
    { label: 'Email', value: this.customer.email },
    { label: 'Phone', value: this.customer.phone },
    { label: 'Alt. phone', value: this.customer.altPhone },
    { label: 'Mobile', value: this.customer.mobile },
  ]);

  protected correct(): Promise<boolean> {
    this.projectsService.navParams = { dataForProject: this.params.dataForProject };
    return this.navController.navigateForward('/new-customer');
  }

  protected async sendToProject(): Promise<void> {
    const { dataForProject, newAPI } = this.params;
    this.projectsService.navParams = {
      dataForProject,
      newAPI,
      action: this.isRemoving ? 'removeCustomer' : 'addCustomer',
      customer: this.isRemoving ? null : this.customer,
    };
    await this.navController.navigateBack(dataForProject!.source);
  }
}
