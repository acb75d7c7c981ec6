/*
 * Builds a small quote in memory and hands it to ProjectsService, from which the price book pages
 * can take it. The button does everything in one go: create the project, register it, set the
 * parameters, navigate.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { NavController } from '@ionic/angular/nav-controller';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { fromServer } from '../../../base/store/from-server';

/** Opens the price book for an option of a sample quote. */
@Component({
  selector: 'gallery-option',
  template: `
    <ion-list-header>Price book</ion-list-header>
    <ion-button fill="clear" (click)="open()">Option 21 of quote 501</ion-button>
  `,
  imports: [IonButton, IonListHeader],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryOptionComponent {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);

  protected async open(): Promise<void> {
    // Built anew at each click, so changes made to the project in the price book do not carry over
    // to the next opening.
    const project = fromServer(SalesProject, {
      Id: 501,
      CompanyId: 1,
      MaterialMarkup: 20,
      Sections: [{ Id: 20, CostCenters: [{ Id: 21, Name: 'Lighting' }] }],
    });
    // Set before the project is handed over, so that the service receives it as a quote from the
    // start.
    project.isQuote = true;
    this.projectsService.setInitialData(project);
    // The sample has a single cost centre, so index 0 is the one with Id 21 that the button names.
    // This and setInitialData come before the navigation, as the address itself says nothing about
    // the project.
    this.projectsService.navParams = { project, estimate: project.getProjectCostCenters()[0], page: '/gallery' };
    await this.navController.navigateForward('/estimates-pricebook-tabs');
  }
}
