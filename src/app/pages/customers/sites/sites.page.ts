/*
 * Runs a site search for the customer of the current job or quote and passes the chosen site on.
 * The parameters of the visit come in through `ProjectsService.navParams`, and the result leaves
 * by the same field. Both ways forward therefore fill `navParams` first and navigate second,
 * because `SitePage` reads the field while it is being created.
 */
import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Site } from '../../../areas/customers/site';
import { SiteSearch } from '../../../areas/customers/site-search.service';
import { FoundSite } from '../../../areas/customers/sites-api.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SearchFieldDirective } from '../../../components/search-field/search-field.directive';
import { SearchResultsComponent } from '../../../components/search-results/search-results.component';

/** Finds the site of a new job or quote among those of its customer, or leads to a new one. */
@Component({
  selector: 'page-sites',
  templateUrl: './sites.page.html',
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
  providers: [SiteSearch],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SitesPage implements OnDestroy, OnInit {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  /**
   * This component provides the service itself, so each opened page has a search of its own.
   */
  protected readonly search = inject(SiteSearch);

  /** The parameters of this page. They are read now, because the next page replaces them. */
  private readonly params = this.projectsService.navParams;

  ngOnInit(): void {
    const { dataForProject, companyId = 0, customerSites, newAPI } = this.params;
    const { customer } = dataForProject!;
    // The inputs must be in place before `search()` runs. With `newAPI`, `given` is undefined;
    // otherwise it is an array, empty if no `customerSites` came along.
    Object.assign(this.search, { companyId, customer, given: newAPI ? undefined : (customerSites ?? []) });
    void this.search.search();
  }

  /**
   * `ngOnInit()` doesn't wait for the search, so it may still be running when the page goes.
   */
  ngOnDestroy(): void {
    this.search.stop();
  }

  protected async openSite(found: FoundSite | Site): Promise<void> {
    const site = await this.search.getSite(found);
    // Without a site the page stays open and `navParams` remains as it was.
    if (!site) return;
    const { dataForProject, newAPI } = this.params;
    // `SitePage` takes a missing `newAPI` for true, so an undefined one has to be passed on as an
    // explicit false.
    this.projectsService.navParams = { site, dataForProject, newAPI: !!newAPI };
    await this.navController.navigateForward('/site');
  }

  protected async addSite(): Promise<void> {
    this.projectsService.navParams = { dataForProject: this.params.dataForProject };
    await this.navController.navigateForward('/new-site');
  }
}
