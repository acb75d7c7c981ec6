import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, ViewChild, inject } from '@angular/core';
import type { ViewDidEnter, ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { PASS_REQUIRED_PAGE } from '../../../areas/assets/asset';
import { AssetHistory } from '../../../areas/assets/asset-history';
import { ServiceLevelChoice, StoredTest } from '../../../areas/assets/asset-test';
import { FAILURE_POINT_SEVERITIES } from '../../../areas/assets/asset-type';
import { AssetService } from '../../../areas/assets/asset.service';
import { TEST_FAILED, TEST_PASSED, TEST_UNTESTED } from '../../../areas/projects/test-result';
import { AlertService } from '../../../base/basics/alert.service';
import { DOUBLE_TAP, QUICK_DOUBLE_TAP } from '../../../base/basics/double-tap';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { BarcodeScannerService } from '../../../base/device/barcode-scanner.service';
import { CommonService } from '../../../base/server/common.service';
import { ServerRecord } from '../../../base/store/server-record';
import { UnsavedInputService } from '../../../base/store/unsaved-input.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { AssetOnTest, AssetRound, RoundAsset } from '../asset-round/asset-round';
import { TestReadingsComponent } from '../test-readings/test-readings.component';

const STAYS_UNTESTED = translatable("Selecting 'untested' will discard test readings. ");
const CHANGING_LEVEL = translatable('Changing service level will discard test readings.');

/** The test of one asset after another. */
@Component({
  selector: 'asset-test',
  templateUrl: './asset-test.page.html',
  styleUrl: './asset-test.page.scss',
  imports: [
    AnimateDirective,
    AttachmentButtonComponent,
    IonBadge,
    IonButton,
    IonCard,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTextarea,
    IonToolbar,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    TestReadingsComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetTestPage implements OnInit, OnDestroy, ViewWillEnter, ViewDidEnter, ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly assetService = inject(AssetService);
  private readonly barcodeScannerService = inject(BarcodeScannerService);
  private readonly commonService = inject(CommonService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsavedInput = inject(UnsavedInputService);
  protected readonly round = inject(AssetRound);

  @ViewChild(IonContent) private readonly content!: IonContent;

  /** The asset that is being tested. It stays on the page until all of the next one can be shown. */
  shown?: AssetOnTest;
  /** False while another service level is being chosen. */
  hasServiceLevel = true;
  isReadOnly = true;
  displayReadOnlyWarning = false;
  protected readonly lacksAudits = this.assetService.lacksAudits;
  isOpenedForRequired = false;
  hasCompatibleAPIVersion = false;

  protected readonly results = [
    { result: TEST_UNTESTED, name: translatable('UNTESTED'), colour: 'primary' },
    { result: TEST_PASSED, name: translatable('PASSED'), colour: 'success' },
    { result: TEST_FAILED, name: translatable('FAILED'), colour: 'danger' },
  ];
  protected readonly severities = FAILURE_POINT_SEVERITIES;
  protected readonly TEST_PASSED = TEST_PASSED;
  protected readonly TEST_FAILED = TEST_FAILED;

  private isEdited = false;
  private returnToMandatoryAssets = false;
  protected isBusy = false;
  private movedOnAt = -Infinity;

  get hasEdits(): boolean {
    return !this.isReadOnly && (this.isEdited || !!this.shown?.test?.testReadingFormGroup.dirty);
  }

  async ngOnInit(): Promise<void> {
    const asset = this.round.start();
    this.isOpenedForRequired = this.take('callbackPage') === PASS_REQUIRED_PAGE;
    this.returnToMandatoryAssets = !!this.navParamsService.get('returnToMandatoryAssets', false);
    const hasEdits = !!this.take('hasEdits');
    this.hasCompatibleAPIVersion = await this.commonService.isMobileAPIVersionGTE('19.0');
    await this.loadAssetInfo(asset);
    if (this.isOpenedForRequired && !this.isReadOnly && !this.isEdited) {
      // Not `this.chooseResult`, which would store a result that the technician hasn't seen yet.
      this.shown!.test!.chooseResult(TEST_PASSED);
      this.handleInvalidForm();
    }
    this.isEdited ||= hasEdits;
  }

  ionViewWillEnter(): void {
    this.commonService.disableHardwareBackButton();
    if (!this.take('useHistory')) return;
    this.shown?.test?.useHistory(this.navParamsService.get<AssetHistory>('historyDetails'));
    this.setEdited();
  }

  ionViewDidEnter(): void {
    if (this.shown) this.round.updateDetails(this.shown);
  }

  ionViewWillLeave(): void {
    this.commonService.enableHardwareBackButton();
  }

  ngOnDestroy(): void {
    this.take('returnToMandatoryAssets');
    this.take('returnToAssetList');
  }

  setEdited(): void {
    this.isEdited = true;
    this.keep();
  }

  chooseResult(result: number): void {
    // The chosen button can be tapped even on a read-only page: a disabled one would not look chosen.
    if (this.isReadOnly) return;
    this.shown!.test!.chooseResult(result);
    this.setEdited();
  }

  tick(entry: ServerRecord, isTicked: boolean): void {
    entry['ticked'] = isTicked;
    this.shown!.test!.clearRecommendations(entry);
    this.setEdited();
  }

  saveNotesChange(notes?: string | null): void {
    this.shown!.test!.notes = notes ?? '';
    this.setEdited();
  }

  async openServiceLevel(): Promise<void> {
    if (await this.mayDiscard(CHANGING_LEVEL)) this.hasServiceLevel = false;
  }

  /**
   * Changes the service level. If readings have to be discarded first, the technician chooses the level again after
   * that.
   */
  async changeServiceLevel({ serviceLevelID }: ServiceLevelChoice): Promise<void> {
    const test = this.shown!.test!;
    if (this.mustDiscard) return void (await this.mayDiscard(CHANGING_LEVEL));
    test.useServiceLevel(serviceLevelID);
    this.keepReadings();
    this.hasServiceLevel = true;
    this.setEdited();
  }

  async openNext(): Promise<void> {
    if (!this.isSecondTap(DOUBLE_TAP)) await this.once(async () => (await this.mayDiscard()) && this.next());
  }

  /** Goes on to the next asset, and leaves this one as it is. */
  async skip(): Promise<void> {
    if (this.isSecondTap(QUICK_DOUBLE_TAP)) return;
    await this.once(async () => {
      if (!(await this.mayReset())) return;
      const next = await this.round.next();
      await (next ? this.moveTo(next) : this.navigateBack());
    });
  }

  async done(): Promise<void> {
    await this.once(async () => (await this.mayDiscard()) && this.processDone());
  }

  async barcodeScan(): Promise<void> {
    await this.once(async () => (await this.mayDiscard()) && this.scanCode());
  }

  async goBack(): Promise<void> {
    if (!this.hasEdits) return void (await this.navController.navigateBack(this.addressOf('assets-list')));
    if (!(await this.mayReset())) return;
    if (this.take('returnToAssetList')) await this.navController.navigateBack(this.addressOf('assets-list'));
    else await this.navController.pop();
  }

  openAssetHistory(): Promise<boolean> {
    const { asset, test } = this.shown!;
    return this.open('asset-history', {
      asset,
      [this.round.companyParam]: this.round.companyId,
      currentServiceLevelID: test?.currentServiceLevelID,
      returnToMandatoryAssets: this.returnToMandatoryAssets,
    });
  }

  openAssetDetails(): Promise<boolean> {
    return this.open('asset-details', this.round.paramsOfDetails(this.shown!.asset));
  }

  private async loadAssetInfo(asset: RoundAsset): Promise<void> {
    const shown = await this.round.open(asset);
    await this.setIsReadOnly(shown);
    const isRestored = !this.isReadOnly && (await this.restore(shown));
    this.shown = shown;
    this.hasServiceLevel = true;
    this.isEdited = isRestored;
    this.keepReadings();
    void this.content.scrollToTop();
    if (shown.test) return;
    await this.toastService.presentToast(
      this.translate.instant('Asset type not found in mobile, please connect to internet to get asset type details.'),
    );
  }

  /** Fills in what was recorded before the phone ended the app. False if there was nothing. */
  private async restore({ asset, test }: AssetOnTest): Promise<boolean> {
    for (const id of this.round.getUnsavedIds(asset)) {
      const entered = await this.unsavedInput.find<StoredTest>(id);
      if (!entered) continue;
      test!.fill(entered);
      return true;
    }
    return false;
  }

  private keepReadings(): void {
    this.shown!.test?.testReadingFormGroup.valueChanges.subscribe(() => this.keep());
  }

  private keep(): void {
    const { asset, test } = this.shown!;
    if (!this.isReadOnly) void this.unsavedInput.keep(this.round.getUnsavedIds(asset)[0], test!.entered);
  }

  private async forget(asset: RoundAsset): Promise<void> {
    for (const id of this.round.getUnsavedIds(asset)) await this.unsavedInput.forget(id);
    delete asset.isInterrupted;
  }

  private async moveTo(asset: RoundAsset): Promise<void> {
    await this.loadAssetInfo(asset);
    this.movedOnAt = performance.now();
  }

  /** With gloves, one tap easily becomes two. The second one would skip the asset that the first has opened. */
  private isSecondTap(pause: number): boolean {
    return !this.hasEdits && performance.now() - this.movedOnAt < pause;
  }

  private async setIsReadOnly({ asset, test }: AssetOnTest): Promise<void> {
    const isUntested = test?.testResult === TEST_UNTESTED;
    const isLocked = this.assetService.isReadOnly || !test;
    this.displayReadOnlyWarning =
      !isLocked && !isUntested && (await this.assetService.isTestedByUser(asset.testedEmployeeID ?? null));
    this.isReadOnly = isLocked || this.displayReadOnlyWarning;
    if (this.isReadOnly) test?.testReadingFormGroup.disable();
  }

  private async next(): Promise<void> {
    if (!this.isCompleteEnough()) return;
    const next = await this.round.next();
    if (!next) await this.processDone();
    else if (await this.saveChanges()) await this.moveTo(next);
  }

  private async processDone(): Promise<void> {
    if (this.isCompleteEnough() && (await this.saveChanges())) await this.navigateBack();
  }

  private async scanCode(): Promise<void> {
    if (!this.isCompleteEnough()) return;
    let code: string;
    try {
      code = await firstValueFrom(this.barcodeScannerService.scanCode$());
    } catch (error) {
      this.logService.err('scanCode() barcodeScannerService.scanCode() in asset-test page', error);
      const text = this.translate.instant('The required permission for Camera was not granted.');
      return this.toastService.presentToast(text);
    }
    if (code) await this.scanCodeResponse(code);
  }

  private async scanCodeResponse(code: string): Promise<void> {
    if (!(await this.round.find(code)).assets.length)
      return this.toastService.presentToast(this.translate.instant('No assets found.'));
    if (!(await this.saveChanges())) return;
    // Searches again, because the code may be that of the asset that was just saved.
    const { assets, isExact } = await this.round.find(code);
    const [asset, ...others] = assets;
    if (isExact && !others.length && this.round.canTest(asset)) return this.loadAssetInfo(asset);
    this.addParams(this.round.paramsOfSearch(code, assets));
    await this.navController.navigateBack(this.addressOf('assets-list'));
  }

  /** Saves the test. False if that fails: the test then stays on the page. */
  private async saveChanges(): Promise<boolean> {
    const { asset, test } = this.shown!;
    if (this.isReadOnly || !test) return true;
    // A test that was only looked at isn't saved: it would replace later results of others, and get today's date.
    const isChanged = this.hasEdits && test.isWorthSaving();
    if (isChanged && !(await this.round.save(asset, test))) return false;
    await this.forget(asset);
    if (!isChanged) return true;
    const text = this.translate.instant('Asset test result updated.');
    // The toast shows at the bottom. At the top, it would hide which asset is next. It goes before the technician gets to
    // the results of that asset, which may lie beneath it.
    const options = Object.assign(new ToastOptions(false, 'bottom'), { duration: 1000 });
    void this.toastService.presentToast(text, options);
    return true;
  }

  /** Whether the readings are complete. An asset that stays untested needs none. */
  private isCompleteEnough(): boolean {
    const test = this.shown?.test;
    const isComplete = !test?.testReadingFormGroup.invalid || test.testResult === TEST_UNTESTED;
    if (!isComplete) this.handleInvalidForm();
    return isComplete;
  }

  private handleInvalidForm(): void {
    const text = this.translate.instant('Please make sure you entered all test readings correctly.');
    this.assetService.handleInvalidFormSubmission(this.shown!.test!.testReadingFormGroup, text);
  }

  private get mustDiscard(): boolean {
    const test = this.shown?.test;
    return !this.isReadOnly && test?.testResult === TEST_UNTESTED && test.isTestReadingsEntered();
  }

  /** An untested asset keeps no readings. True if there are none, or if the technician agrees to discard them. */
  private async mayDiscard(message = STAYS_UNTESTED): Promise<boolean> {
    if (!this.mustDiscard) return true;
    const hasAgreed = await this.alertService.confirm({
      title: this.translate.instant('Confirm'),
      message: this.translate.instant(message),
      proceedText: this.translate.instant('Discard'),
      type: 'discard',
    });
    if (hasAgreed) this.shown!.test!.clearTestReadings();
    return hasAgreed;
  }

  /** True if everything that was recorded is saved, or if the technician agrees to discard it. */
  private async mayReset(): Promise<boolean> {
    if (!this.hasEdits) return true;
    const isReset = await this.alertService.confirm({
      title: this.translate.instant('Confirm'),
      message: this.translate.instant('Your test results are not saved.'),
      proceedText: this.translate.instant('RESET TESTS'),
      type: 'discard',
    });
    if (isReset) await this.forget(this.shown!.asset);
    return isReset;
  }

  private async navigateBack(): Promise<void> {
    const page = this.returnToMandatoryAssets ? 'asset-pass-all-required' : 'assets-list';
    await this.navController.navigateBack(this.addressOf(page));
  }

  private async once(work: () => Promise<unknown>): Promise<void> {
    if (this.isBusy || !this.shown) return;
    this.isBusy = true;
    try {
      await work();
    } finally {
      this.isBusy = false;
    }
  }

  private open(page: string, params: object): Promise<boolean> {
    this.addParams(params);
    return this.navController.navigateForward(this.addressOf(page));
  }

  private addressOf(page: string): string {
    return `/${page}${this.round.generation}`;
  }

  private addParams(params: object): void {
    this.navParamsService.navParams = { ...this.navParamsService.navParams, ...params };
  }

  /** Reads a parameter that counts only once, and removes it. */
  private take(name: string): unknown {
    const value = this.navParamsService.get<unknown>(name, null);
    this.navParamsService.reset(name);
    return value;
  }
}
