import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ProjectsService } from '../../../areas/sales/project.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';

/** Shows a site, to be added to a new job or quote, or to be taken out of it. */
@Component({
  selector: 'page-site',
  templateUrl: './site.page.html',
  imports: [IonButton, IonContent, IonItem, IonLabel, IonList, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SitePage {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);

  /** The parameters of this page. They are read now, because the next page replaces them. */
  private readonly params = this.projectsService.navParams;

  protected readonly isRemoving = this.params.pageAction === 'removeSite';
  protected readonly site = this.params.site!;
  /** Whether the site can be corrected: the server doesn't know it yet, and may have refused it. */
  protected readonly isCorrectable = this.isRemoving && !this.site.tarVEXId;
  protected readonly address = this.site.addressDetails.getFullAddress();

  protected correct(): Promise<boolean> {
    this.projectsService.navParams = { dataForProject: { ...this.params.dataForProject!, site: this.site } };
    return this.navController.navigateForward('/new-site');
  }

  protected async sendToProject(): Promise<void> {
    const { dataForProject, newAPI = true } = this.params;
    this.projectsService.navParams = {
      dataForProject,
      newAPI,
      action: this.isRemoving ? 'removeSite' : 'addSite',
      site: this.isRemoving ? null : this.site,
    };
    await this.navController.navigateBack(dataForProject!.source);
  }
}
