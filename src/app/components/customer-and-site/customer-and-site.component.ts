import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Site } from '../../areas/customers/site';
import { SitesService } from '../../areas/customers/sites.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { DataForProject, SalesNavParams } from '../../areas/sales/sales-nav-params';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

/** A job or quote that is being made. */
interface Beginning extends Pick<DataForProject, 'customer' | 'multiCompany' | 'project'> {
  companyId: number;
  site?: Site | null;
}

/**
 * The customer and the site of a new job or quote. The pages on which they are chosen hand the choice back as
 * parameters.
 */
@Component({
  selector: 'customer-and-site',
  templateUrl: './customer-and-site.component.html',
  imports: [IonButton, IonItem, IonLabel, IonList, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomerAndSiteComponent {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  private readonly sitesService = inject(SitesService);

  @Input({ required: true }) beginning!: Beginning;
  /** The page that shows this widget, to which the choice leads back. */
  @Input({ required: true }) opener!: Pick<DataForProject, 'moduleName' | 'projectType' | 'source'>;
  /** Whether the customer was found on the server, which then knows the sites as well. */
  @Input() newAPI = false;

  protected openCustomer(): Promise<void> {
    const { customer } = this.beginning;
    return customer ? this.open('/customer', { customer, pageAction: 'removeCustomer' }) : this.open('/customers');
  }

  protected openSite(): Promise<void> {
    return this.open('/site', { site: this.beginning.site, pageAction: 'removeSite' });
  }

  protected async chooseSite(): Promise<void> {
    const { companyId } = this.beginning;
    const customer = this.beginning.customer!;
    if (this.newAPI && customer.isSiteAvailable) return this.open('/sites', { companyId, newAPI: true });
    // The server may not have this customer's sites yet, so they are read from the device.
    const customerSites = await this.sitesService.getCustomerSites(customer);
    await this.open(customerSites.length ? '/sites' : '/new-site', { companyId, customerSites });
  }

  private async open(page: string, params: SalesNavParams = {}): Promise<void> {
    const { companyId, customer, multiCompany, project } = this.beginning;
    const dataForProject = { ...this.opener, companyId, customer, multiCompany, project };
    this.projectsService.navParams = { ...params, dataForProject };
    await this.navController.navigateForward(page);
  }
}
