import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { EventService } from '../../../base/basics/event.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { TaxCodesComponent, TaxKind } from '../tax-codes.component';

/** The taxes on a project. */
@Component({
  selector: 'page-tax-edit',
  template: `
    <ion-header heading="Edit taxes" />
    <ion-content>
      <tax-codes [material]="names.Material" [labour]="names.Labour" [isUSBuild]="isUSBuild" (edit)="open($event)" />
    </ion-content>
  `,
  imports: [IonContent, PageHeaderComponent, TaxCodesComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TaxEditPage implements OnInit {
  private readonly navController = inject(NavController);
  private readonly projectsService = inject(ProjectsService);
  private readonly taxCodeService = inject(TaxCodeService);

  private readonly project = this.projectsService.project!;
  protected readonly isUSBuild = inject(NumbersService).isUSBuild;
  protected readonly names: Record<TaxKind, string> = { Material: '', Labour: '' };

  constructor() {
    inject(EventService)
      .events.PROJECT_TAX_UPDATED.pipe(takeUntilDestroyed())
      .subscribe(({ isLabourTax, newTax }) => this.show(isLabourTax ? 'Labour' : 'Material', newTax as TaxCode));
  }

  async ngOnInit(): Promise<void> {
    const { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId } = this.project;
    const [material, labour] = await Promise.all([
      this.taxCodeService.getPartTaxCodeById(itemTaxCodeTarVEXId),
      this.taxCodeService.getLabourTaxCodeById(labourTaxCodeTarVEXId),
    ]);
    if (material) this.show('Material', material);
    if (labour) this.show('Labour', labour);
  }

  protected async open(kind: TaxKind): Promise<void> {
    const { isUSBuild, project, projectsService } = this;
    projectsService.project = project;
    projectsService.navParams = { isLabourTax: kind === 'Labour', isUSBuild };
    await this.navController.navigateForward('/tax-selection');
  }

  private show(kind: TaxKind, { code, name, rate, tarVEXId, type }: TaxCode): void {
    const typeName = this.isUSBuild && type !== 'Single' ? ` - ${type}` : '';
    this.names[kind] = `${name || code}${typeName}${tarVEXId === -1 ? '' : ` (${rate}%)`}`;
  }
}
