import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Customer } from '../../../areas/customers/customer';
import { CustomerSearch } from '../../../areas/customers/customer-search.service';
import { FoundCustomer } from '../../../areas/customers/customers-api.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SearchFieldDirective } from '../../../components/search-field/search-field.directive';
import { SearchResultsComponent } from '../../../components/search-results/search-results.component';

/** Finds the customer of a new job or quote, or leads to a new one. */
@Component({
  selector: 'page-customers',
  templateUrl: './customers.page.html',
  imports: [
    IonContent,
    IonFab,
    IonFabButton,
    IonIcon,
    IonSearchbar,
    PageHeaderComponent,
    SearchFieldDirective,
    SearchResultsComponent,
    TranslatePipe,
  ],
  providers: [CustomerSearch],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomersPage implements OnDestroy, OnInit {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  protected readonly search = inject(CustomerSearch);

  private readonly dataForProject = this.projectsService.navParams.dataForProject!;

  ngOnInit(): void {
    this.search.companyId = Number(this.dataForProject.companyId ?? 0);
    void this.search.search();
  }

  ngOnDestroy(): void {
    this.search.stop();
  }

  protected async openCustomer(found: FoundCustomer | Customer): Promise<void> {
    const customer = await this.search.getCustomer(found);
    if (!customer) return;
    const { dataForProject } = this;
    this.projectsService.navParams = { customer, dataForProject, newAPI: customer !== found };
    await this.navController.navigateForward('/customer');
  }

  protected async addCustomer(): Promise<void> {
    this.projectsService.navParams = { dataForProject: this.dataForProject };
    await this.navController.navigateForward('/new-customer');
  }
}
