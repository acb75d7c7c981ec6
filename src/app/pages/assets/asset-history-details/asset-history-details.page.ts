import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AssetHistory } from '../../../areas/assets/asset-history';
import { AssetService } from '../../../areas/assets/asset.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { PickedDatePipe } from '../../../components/date-format/picked-date.pipe';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { AssetRound, RoundAsset } from '../asset-round/asset-round';
import { TestNotesComponent } from '../test-notes/test-notes.component';

/** One earlier test of an asset. Its results can be taken over into the test of today. */
@Component({
  selector: 'asset-history-details',
  templateUrl: './asset-history-details.page.html',
  styleUrl: './asset-history-details.page.scss',
  imports: [
    IonButton,
    IonCard,
    IonContent,
    IonItem,
    IonLabel,
    PageHeaderComponent,
    PickedDatePipe,
    TestNotesComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetHistoryDetailsPage implements OnInit {
  private readonly assetService = inject(AssetService);
  private readonly mobileSecurityGroupService = inject(MobileSecurityGroupService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly round = inject(AssetRound);

  readonly assetHistory = this.navParamsService.get<AssetHistory>('assetHistory');
  isAllowUseAssetHistory = false;
  disableUSeResultBtn = true;

  protected readonly facts = [
    { name: translatable('Service level'), value: this.assetHistory.serviceLevelName },
    { name: translatable('Job number'), value: this.assetHistory.jobId },
    { name: translatable('Job name'), value: this.assetHistory.jobName },
    { name: translatable('Cost centre number'), value: this.assetHistory.departmentId },
  ];

  async ngOnInit(): Promise<void> {
    const { testedEmployeeID = null } = this.navParamsService.get<RoundAsset>('asset');
    const level = this.navParamsService.get<number | null>('currentServiceLevelID', null);
    const isReadOnly = this.assetService.isReadOnly || (await this.assetService.isTestedByUser(testedEmployeeID));
    this.disableUSeResultBtn = isReadOnly || level !== (this.assetHistory.serviceLevelID || 0);
    const { serviceAssets } = await this.mobileSecurityGroupService.getUserSecurityGroup();
    this.isAllowUseAssetHistory = !!serviceAssets.useAssetHistory;
  }

  async useResults(): Promise<void> {
    const { navParams } = this.navParamsService;
    this.navParamsService.navParams = { ...navParams, useHistory: true, historyDetails: this.assetHistory };
    await this.navController.navigateBack(`/asset-test${this.round.generation}`);
  }
}
