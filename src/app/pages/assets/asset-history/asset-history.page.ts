import { ChangeDetectionStrategy, Component, DestroyRef, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AssetHistory } from '../../../areas/assets/asset-history';
import { AssetTestHistoryService } from '../../../areas/assets/asset-test-history.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { AssetRound, RoundAsset } from '../asset-round/asset-round';
import { TestNotesComponent } from '../test-notes/test-notes.component';

/** How many tests the server sends at a time. */
const PAGE = 5;

/** The tests that an asset has had, the latest first. */
@Component({
  selector: 'asset-history',
  templateUrl: './asset-history.page.html',
  styleUrl: './asset-history.page.scss',
  imports: [
    AttachmentButtonComponent,
    IonButton,
    IonCard,
    IonContent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    TestNotesComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetHistoryPage implements OnInit {
  private readonly assetTestHistoryService = inject(AssetTestHistoryService);
  private readonly commonService = inject(CommonService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly round = inject(AssetRound);

  readonly companyId = this.navParamsService.get<number>(this.round.companyParam, 0);
  readonly asset = this.navParamsService.get<RoundAsset>('asset');
  assetHistories: AssetHistory[] = [];
  hideShowMoreBtn = false;
  loadingHistory = false;
  hasCompatibleAPIVersion = false;

  async ngOnInit(): Promise<void> {
    this.hasCompatibleAPIVersion = await this.commonService.isMobileAPIVersionGTE('19.0');
    if (this.round.getServerId(this.asset)) return this.getAssetHistory();
    // The server doesn't know this asset yet.
    this.hideShowMoreBtn = true;
    await this.toastService.presentToast(this.translate.instant('No history found.'));
  }

  async getAssetHistory(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    const offset = this.assetHistories.length + 1;
    this.loadingHistory = true;
    try {
      const id = this.round.getServerId(this.asset)!;
      const tests = await this.assetTestHistoryService.getAssetHistory(offset, this.companyId, id);
      if (this.destroyRef.destroyed) return;
      this.assetHistories.push(...tests);
      this.hideShowMoreBtn = tests.length < PAGE;
      const text = this.translate.instant(offset === 1 ? 'No history found.' : 'No more asset test history.');
      if (!tests.length) void this.toastService.presentToast(text);
    } catch (error) {
      // The service has already told the technician about the failure.
      this.logService.err('getAssetHistory()', error);
    } finally {
      this.loadingHistory = false;
    }
  }

  openAssetTestDetails(assetHistory: AssetHistory): Promise<boolean> {
    const { navParams } = this.navParamsService;
    this.navParamsService.navParams = { ...navParams, asset: this.asset, assetHistory };
    return this.navController.navigateForward(`/asset-history-details${this.round.generation}`);
  }
}
