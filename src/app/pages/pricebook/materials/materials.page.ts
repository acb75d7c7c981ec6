import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import {
  ITEM_TYPE_CATALOGUE,
  ITEM_TYPE_PREBUILD,
  ITEM_TYPE_SERVICE_FEE,
  ITEM_TYPE_STOCK,
} from '../../../areas/projects/item-type';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { OpenCostCentreService } from '../../sales/cost-centre-items/open-cost-centre.service';

/** What can be added to the cost centre in the other tab. */
@Component({
  selector: 'page-materials',
  templateUrl: './materials.page.html',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, PageHeaderComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class MaterialsPage implements OnInit {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly openCostCentre = inject(OpenCostCentreService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);

  protected readonly types = {
    catalogue: ITEM_TYPE_CATALOGUE,
    prebuild: ITEM_TYPE_PREBUILD,
    serviceFee: ITEM_TYPE_SERVICE_FEE,
    stock: ITEM_TYPE_STOCK,
  };
  /** Whether pre-builds and the catalogue are offered. Until this is known, the page stays empty. */
  protected allowAddMaterialsToJobs?: boolean;

  async ngOnInit(): Promise<void> {
    const project = this.navParamsService.get<ProjectTS | null>('projectInfo', null);
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    this.allowAddMaterialsToJobs = !project || project.isQuote || !!general.selectCatalogueAndPrebuildGroups;
  }

  /** Goes back to the tab of the cost centre, which may ask about unsaved changes before it is left. */
  protected async goBack(): Promise<void> {
    await this.navController.navigateBack('/cost-centre-tabs/cost-centre');
  }

  protected openMaterials(type: number): Promise<void> {
    return this.openOnline('/stock-item-list', { type, isFromCC: false });
  }

  protected openLabour(): Promise<void> {
    return this.openOnline('/online-labour', {});
  }

  protected async navigateToOneOffPage(): Promise<void> {
    const { itemTaxRateID, labourTaxRateID } = this.navParamsService.get<ProjectCostCenter>('selectedCostCentre');
    await this.open('/one-off-item', {
      itemTaxCodeId: itemTaxRateID,
      labourTaxCodeId: labourTaxRateID,
      navigatedFromServiceModule: true,
      item: null,
    });
  }

  /**
   * Opens a list that shows how much of each item the cost centre has. If that can't be read, the list stays closed:
   * the technician would otherwise add the same items once more.
   */
  private async openOnline(page: string, params: object): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.openCostCentre.readMissed();
    if (!this.openCostCentre.projectInfo.isOutdated) await this.open(page, params);
  }

  private async open(page: string, params: object): Promise<void> {
    this.navParamsService.navParams = { ...this.navParamsService.navParams, ...params };
    await this.navController.navigateForward(page);
  }
}
