import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { ProjectTaxesService } from '../../../areas/sales/project-taxes.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { ApiMessageIntakeService } from '../../../base/queue/api-message-intake.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { TaxCodeListComponent } from '../tax-code-list.component';

/** Changes a tax of a project and all of its cost centres. */
@Component({
  selector: 'page-tax-selection',
  template: `
    <ion-header [heading]="isLabourTax ? 'Labour tax' : 'Material tax'" />
    <ion-content>
      <tax-code-list
        [taxCodes]="projectTaxCodes"
        [selected]="selectedId"
        [isUSBuild]="isUSBuild"
        (chosen)="updateSelection($event)"
      />
    </ion-content>
  `,
  imports: [IonContent, PageHeaderComponent, TaxCodeListComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaxSelectionPage implements OnInit {
  private readonly eventService = inject(EventService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly messageIntake = inject(ApiMessageIntakeService);
  private readonly projectTaxesService = inject(ProjectTaxesService);
  private readonly projectsService = inject(ProjectsService);
  private readonly taxCodeService = inject(TaxCodeService);

  private readonly project = this.projectsService.project!;
  protected readonly isLabourTax = !!this.projectsService.navParams.isLabourTax;
  protected readonly isUSBuild = !!this.projectsService.navParams.isUSBuild;
  protected projectTaxCodes: TaxCode[] = [];

  /** The server id of the project's tax code, or -1 if it has none and the default applies. */
  protected get selectedId(): number {
    const id = this.project[this.isLabourTax ? 'labourTaxCodeTarVEXId' : 'itemTaxCodeTarVEXId'];
    return id > 0 ? id : -1;
  }

  async ngOnInit(): Promise<void> {
    const ofDefaults = await this.taxCodeService.createTaxCode(!this.isLabourTax);
    this.projectTaxCodes = [ofDefaults];
    try {
      this.projectTaxCodes = [ofDefaults, ...(await this.taxCodeService.get({ filters: { archived: false } }))];
    } catch (error) {
      this.logService.err('The tax codes could not be read.', error);
    }
  }

  protected async updateSelection(newTax: TaxCode): Promise<void> {
    const { isLabourTax, isUSBuild, project } = this;
    const { tarVEXId } = newTax;
    if (tarVEXId === this.selectedId) return;
    if (isLabourTax || !isUSBuild) project.labourTaxCodeTarVEXId = tarVEXId;
    if (!isLabourTax || !isUSBuild) project.itemTaxCodeTarVEXId = tarVEXId;
    this.eventService.publish('PROJECT_TAX_UPDATED', { isLabourTax, newTax });
    await this.loadingService.present();
    await this.messageIntake.save([], () => this.projectTaxesService.apply(project));
    await this.loadingService.dismiss();
  }
}
