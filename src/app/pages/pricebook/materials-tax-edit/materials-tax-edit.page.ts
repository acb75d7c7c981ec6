import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { ProjectApiService } from '../../../areas/sales/project-api.service';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { TaxCodesComponent, TaxKind } from '../tax-codes.component';

/**
 * What this page passes to the list of tax codes. The list keeps using the same object, so it also shows later changes.
 */
export interface TaxChoice {
  listOfTaxCode: TaxCode[];
  selectedTaxType: TaxKind;
  selectedTaxCodeID: number;
  isUsBuild: boolean;
}

/**
 * The taxes on a cost centre. Those of a new cost centre are sent when it is created. Those of an existing one are
 * changed on the server at once.
 */
@Component({
  selector: 'page-materials-tax-edit',
  template: `
    <ion-header heading="Edit taxes" />
    <ion-content>
      <tax-codes [material]="names.Material" [labour]="names.Labour" [isUSBuild]="isUSBuild" (edit)="open($event)" />
    </ion-content>
  `,
  imports: [IonContent, PageHeaderComponent, TaxCodesComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MaterialsTaxEditPage implements OnInit {
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly observableService = inject(ObservableService);
  private readonly projectApiService = inject(ProjectApiService);
  private readonly taxCodeService = inject(TaxCodeService);

  private readonly costCentre = this.navParamsService.get<ProjectCostCenter | null>('selectedCostCentre', null);
  private readonly project = this.navParamsService.get<ProjectTS>('projectInfo');
  private readonly isNewCostCentre = this.navParamsService.get('isNewCostCentre', false);

  protected readonly isUSBuild = inject(NumbersService).isUSBuild;
  protected names: Record<TaxKind, string> = { Material: '', Labour: '' };

  private taxCodes: TaxCode[] = [];
  /** The entries that are shown if no tax code is set. */
  private defaults?: Record<TaxKind, TaxCode>;
  private ids: Record<TaxKind, number> = {
    Material: this.navParamsService.get('itemTaxCode', -1),
    Labour: this.navParamsService.get('laborTaxCode', -1),
  };
  private choice?: TaxChoice;
  private lastChange: Promise<void> = Promise.resolve();

  constructor() {
    this.eventService.events.UPDATE_COST_CENTER_TAX_CODE.pipe(takeUntilDestroyed()).subscribe(
      ({ selectedTaxCode, taxCategory }) => {
        const { tarVEXId } = selectedTaxCode as TaxCode;
        this.lastChange = this.lastChange.then(() =>
          this.change({ ...this.ids, [taxCategory]: tarVEXId, ...(!this.isUSBuild && { Labour: tarVEXId }) }),
        );
      },
    );
  }

  async ngOnInit(): Promise<void> {
    const [Material, Labour] = await Promise.all([
      this.taxCodeService.createTaxCode(),
      this.taxCodeService.createTaxCode(false),
    ]);
    this.defaults = { Material, Labour };
    try {
      this.taxCodes = await this.taxCodeService.get({ filters: { archived: false } });
    } catch (error) {
      this.logService.err('Error while getting tax list in materials tax selection page', error);
    }
    this.show();
  }

  protected async open(selectedTaxType: TaxKind): Promise<void> {
    if (!this.defaults) return;
    this.choice = {
      listOfTaxCode: [...this.taxCodes, this.defaults[selectedTaxType]],
      selectedTaxType,
      selectedTaxCodeID: this.taxCodeOf(selectedTaxType).tarVEXId,
      isUsBuild: this.isUSBuild,
    };
    this.navParamsService.navParams = { ...this.navParamsService.navParams, taxChoice: this.choice };
    await this.navController.navigateForward('/materials-tax-selection');
  }

  /** Changes the taxes. If the server doesn't accept that, this page and the list show the old ones again. */
  private async change(ids: Record<TaxKind, number>): Promise<void> {
    if (this.isNewCostCentre) {
      this.ids = ids;
      this.eventService.publish('UPDATE_NEW_COST_CENTER_TAX_CODE', ids);
    } else {
      const { companyId, isQuote, tarVEXId } = this.project;
      const { sectionId, tarVEXId: costCentreId } = this.costCentre!;
      const body = { ItemTaxCodeId: ids.Material, LabourTaxCodeId: ids.Labour };
      const place = [companyId!, tarVEXId!, sectionId, costCentreId] as const;
      if (await this.projectApiService.updateCostCenter(...place, 'QS', body, isQuote)) this.ids = ids;
      this.observableService.updateProjectInfoSubscriber.next();
    }
    this.show();
  }

  private show(): void {
    this.names = { Material: this.nameOf('Material'), Labour: this.nameOf('Labour') };
    if (this.choice) this.choice.selectedTaxCodeID = this.taxCodeOf(this.choice.selectedTaxType).tarVEXId;
  }

  private nameOf(kind: TaxKind): string {
    const { name, rate } = this.taxCodeOf(kind);
    return rate ? `${name} ${rate}%` : name;
  }

  private taxCodeOf(kind: TaxKind): TaxCode {
    return this.taxCodes.find(({ tarVEXId }) => tarVEXId === this.ids[kind]) ?? this.defaults![kind];
  }
}
