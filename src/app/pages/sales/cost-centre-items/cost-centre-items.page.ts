import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { SetupService } from '../../../areas/company/setup.service';
import { ScriptSource } from '../../../areas/notes/scripts.service';
import { ITEM_TYPE_ONE_OFF } from '../../../areas/projects/item-type';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { StockItemService } from '../../../areas/stock/stock-item.service';
import { AlertService } from '../../../base/basics/alert.service';
import { EventService } from '../../../base/basics/event.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { mergeNotes } from '../../../base/basics/notes';
import { ObservableService } from '../../../base/basics/observable.service';
import { Once } from '../../../base/basics/once';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { ServerRecord } from '../../../base/store/server-record';
import { CostCentreSelectionService } from '../../../components/cost-centre-selection/cost-centre-selection.service';
import { CostCentreFormComponent } from '../../../components/cost-centre/cost-centre-form.component';
import { CostCentreLinesComponent } from '../../../components/cost-centre/cost-centre-lines.component';
import { LoadFailureComponent } from '../../../components/load-failure/load-failure.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { CostCentreRights, rightsOf } from './cost-centre-rights';
import { CostCentreTotalsComponent } from './cost-centre-totals.component';
import { OpenCostCentreService, OpenLine } from './open-cost-centre.service';

/** A cost centre of a job or quote with its lines and totals, changed on the server at once. */
@Component({
  selector: 'app-cost-centre',
  templateUrl: './cost-centre-items.page.html',
  styleUrl: './cost-centre-items.page.scss',
  imports: [
    CostCentreFormComponent,
    CostCentreLinesComponent,
    CostCentreTotalsComponent,
    IonButton,
    IonContent,
    IonSelect,
    IonSelectOption,
    LoadFailureComponent,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreItemsPage implements OnInit {
  private readonly alertService = inject(AlertService);
  private readonly commonService = inject(CommonService);
  private readonly costCentreSelectionService = inject(CostCentreSelectionService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly observableService = inject(ObservableService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupCostCentersService = inject(SetupCostCentersService);
  private readonly setupService = inject(SetupService);
  private readonly stockItemService = inject(StockItemService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  protected readonly open = inject(OpenCostCentreService);

  @ViewChild(CostCentreTotalsComponent) private readonly totals?: CostCentreTotalsComponent;

  protected readonly companyId = this.open.projectInfo.companyId;
  protected readonly isServiceTypeQuote = this.open.projectInfo.type === 'Service';
  protected readonly form = new FormGroup({
    heading: new FormControl({ value: '', disabled: true }, { nonNullable: true }),
    description: new FormControl('', { nonNullable: true }),
    section: new FormControl(this.open.selectedSection.tarVEXId, { nonNullable: true }),
  });
  /** What the technician may do here. Missing until everything that the page needs has been read. */
  protected rights?: CostCentreRights;
  protected isVersionCompatible = false;
  protected scripts?: ScriptSource;
  protected costCentreId?: number;
  protected costCentreTitle = '';
  protected isDoneBtnEnabled = false;
  protected autoCalcLabor = true;

  private selectedSetupCostCenters: SetupCostCenter[] = [];
  /** The tax codes of a new cost centre. -1 is not sent, and the server then uses its default. */
  private newTaxCodes = { Material: -1, Labour: -1 };
  /**
   * The name and type that the server has. Undefined after a failed request to change them, because the server may have
   * carried it out.
   */
  private savedName?: string;
  private savedType?: number;
  /** The description as the server may have it: as it was read, and as each failed try has sent it. */
  private savedNotes = [''];
  private notesHasChanged = false;
  private readonly once = new Once();

  constructor() {
    const { ccDoneBtnSubscriber, updateProjectInfoSubscriber } = this.observableService;
    ccDoneBtnSubscriber.pipe(takeUntilDestroyed()).subscribe(({ navigateTo }) => void this.done(navigateTo));
    updateProjectInfoSubscriber.pipe(takeUntilDestroyed()).subscribe(() => void this.getProjectInfo());
    inject(EventService)
      .events.UPDATE_NEW_COST_CENTER_TAX_CODE.pipe(takeUntilDestroyed())
      .subscribe(({ Material, Labour }) => (this.newTaxCodes = { Material: Number(Material), Labour: Number(Labour) }));
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.reportState());
  }

  async ngOnInit(): Promise<void> {
    const { costCentre, projectInfo } = this.open;
    const group = await this.securityGroupService.getUserSecurityGroup();
    this.isVersionCompatible = await this.commonService.isMobileAPIVersionGTE('12.0');
    this.selectedSetupCostCenters = await this.setupCostCentersService.getSetupCostCenters(
      await this.setupService.getSelectedCompanyId(projectInfo.companyId!),
    );
    const rights = rightsOf(group, projectInfo.isQuote);
    if (costCentre) this.showCostCentre(costCentre);
    else await this.chooseDefaultType();
    if (rights.editDescription) this.scripts = { project: projectInfo, departmentId: costCentre?.departmentId };
    else this.form.controls.description.disable();
    this.setAutoCalcLabour(this.isLabourCalculated());
    this.rights = rights;
  }

  protected get isNewCostCentre(): boolean {
    return !this.open.costCentre && !this.open.isGone;
  }

  private get hasNewNotes(): boolean {
    return this.notesHasChanged || this.form.controls.description.dirty;
  }

  private get hasEdits(): boolean {
    const hasNewName = this.form.controls.heading.value !== this.savedName;
    return this.hasNewNotes || hasNewName || this.costCentreId !== this.savedType;
  }

  /** Saves the cost centre and leaves the page: to the address `navigateTo`, or back if there is none. */
  protected async done(navigateTo = ''): Promise<void> {
    await this.once.take('leave', async () => {
      const { open } = this;
      const isUpdated = !!navigateTo || (await this.updateTotals());
      const isUnchanged = open.isGone || (open.costCentre && !this.hasEdits);
      const isSaved = isUpdated && (isUnchanged || (await this.save()));
      if (isSaved) await open.readMissed();
      if (isSaved && navigateTo)
        await this.navController.navigateRoot(navigateTo, { animated: true, animationDirection: 'back' });
      // If the cost centre can't be saved, the technician may leave without saving it.
      else if (isSaved || (!navigateTo && open.costCentre && (await this.mayGoOnWithoutSaving())))
        await this.navController.pop();
    });
  }

  protected async goBack(): Promise<void> {
    await this.once.take('leave', async () => {
      const isUnsaved = this.form.dirty || this.totals?.isTyped;
      if (!isUnsaved || (await this.alertService.confirmDiscard())) await this.navController.pop();
    });
  }

  protected async presentPopover(event: Event): Promise<void> {
    const { costCentreId, selectedSetupCostCenters } = this;
    const id = await this.costCentreSelectionService.selectSetupCostCentre(selectedSetupCostCenters, costCentreId, {
      event,
    });
    if (!id || id === costCentreId) return;
    this.setType(id);
    this.form.controls.heading.markAsDirty();
    if (this.scripts) this.scripts = { ...this.scripts, departmentId: id };
  }

  protected editNotes(): void {
    this.notesHasChanged = true;
    this.reportState();
  }

  protected openLine(line: OpenLine): Promise<void> {
    return this.open.labour.includes(line) ? this.openLabor(line.item) : this.openItem(line.item);
  }

  private async openItem(item: ServerRecord): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    const { costCentre, isInvoicing, projectInfo } = this.open;
    const { dbID, type } = item;
    if (type !== ITEM_TYPE_ONE_OFF) {
      this.stockItemService.isInvoicing = isInvoicing;
      const params = { item, type, projectInfo, selectedCostCentre: costCentre, isFromCC: true };
      return this.openPage('/stock-item-details', params);
    }
    const oneOff = await this.once.take(`read ${dbID}`, () => this.open.readOneOff(item));
    if (!oneOff)
      return this.toastService.presentToast(this.translate.instant('Unable to get item'), ToastOptions.untilClosed());
    await this.openPage('/one-off-item', {
      labourTaxCodeId: costCentre!.labourTaxRateID,
      itemTaxCodeId: costCentre!.itemTaxRateID,
      navigatedFromServiceModule: true,
      item: oneOff,
    });
  }

  private openLabor(item: ServerRecord): Promise<void> {
    const params = { item, isAutoCalcLabour: this.autoCalcLabor, showDoneButton: true };
    return this.openPage('/online-labour-details', params);
  }

  protected openEditTaxPage(): Promise<void> {
    const { Material: itemTaxCode, Labour: laborTaxCode } = this.taxCodes;
    return this.openPage('/materials-tax-edit', { isNewCostCentre: this.isNewCostCentre, itemTaxCode, laborTaxCode });
  }

  protected async deleteLine(line: OpenLine): Promise<void> {
    const { autoCalcLabor, open } = this;
    const isLabour = open.labour.includes(line);
    const isConfirmed = await this.alertService.confirm({
      type: 'discard',
      title: this.translate.instant('Delete this item?'),
      proceedText: this.translate.instant('Yes'),
    });
    if (!isConfirmed || !(await this.networkService.ensureOnline())) return;
    await this.change(() => (isLabour ? open.deleteLabour(line.item, autoCalcLabor) : open.deleteItem(line.item)));
  }

  /**
   * Switches the calculation of labour on or off. Switching it off only shows the lines, and changes nothing on the
   * server.
   */
  protected async resetAutoCalcLabour(isOn: boolean): Promise<void> {
    this.autoCalcLabor = isOn;
    if (!(await this.networkService.ensureOnline())) return;
    const hasLines = !!this.open.costCentre?.labour?.length;
    const isDone = !isOn || !hasLines || (await this.change(() => this.open.autoCalculateLabour()));
    this.setAutoCalcLabour(isOn && (isDone || this.isLabourCalculated()));
  }

  protected async billHoursWorked(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    if (await this.change(() => this.open.resolveTime())) this.setAutoCalcLabour(false);
    else
      await this.toastService.presentToast(
        this.translate.instant('Resolving time failed try again.'),
        ToastOptions.untilClosed(),
      );
  }

  /** Changes the totals on the server and shows the result. */
  protected readonly updateAndRefreshCostCenter = (changes: object): Promise<boolean> =>
    this.once.take('totals', async () =>
      (await this.networkService.ensureOnline()) ? this.change(() => this.open.save(changes)) : false,
    );

  /**
   * Sends an amount that was typed without pressing "Update". Returns false if it could not be changed on the server.
   */
  private updateTotals(): Promise<boolean> {
    this.totals?.updateTyped();
    return this.once.take('totals', async () => true);
  }

  private get taxCodes() {
    const { costCentre } = this.open;
    return costCentre ? { Material: costCentre.itemTaxRateID, Labour: costCentre.labourTaxRateID } : this.newTaxCodes;
  }

  protected async getProjectInfo(): Promise<void> {
    await this.open.getProjectInfo();
    this.reportState();
  }

  /** Makes a change and then reads the project again, even if the change has failed. */
  private async change(work: () => Promise<boolean>): Promise<boolean> {
    const isDone = await work();
    await this.getProjectInfo();
    return isDone;
  }

  private async openPage(page: string, params: object): Promise<void> {
    Object.assign(this.navParamsService.navParams, params);
    await this.navController.navigateForward(page);
  }

  private showCostCentre({ departmentId, name, notes }: ProjectCostCenter): void {
    this.setType(Number(departmentId));
    this.savedName = name;
    this.savedType = this.costCentreId;
    this.savedNotes = [notes ?? ''];
    this.form.patchValue({ heading: name, description: notes ?? '' });
  }

  private async chooseDefaultType(): Promise<void> {
    const { companyId, customerDefaultCostCenterID } = this.open.projectInfo;
    const companyDefault = await this.userService.getDefaultCostCentre(companyId!).catch(() => undefined);
    const defaults = [customerDefaultCostCenterID, companyDefault];
    const id = defaults.find(id => this.selectedSetupCostCenters.some(({ tarVEXId }) => tarVEXId === id));
    if (id) this.setType(id);
  }

  /** Sets the type of the cost centre, and names the cost centre after it. */
  private setType(id: number): void {
    this.costCentreId = id;
    this.costCentreTitle = this.setupCostCentersService.getCostCenterTitle(this.selectedSetupCostCenters, id);
    this.form.controls.heading.enable();
    this.form.controls.heading.setValue(this.costCentreTitle);
  }

  private isLabourCalculated(): boolean {
    return (this.open.costCentre?.labour ?? []).every(({ isAutoCalcLabour }) => isAutoCalcLabour);
  }

  /** Sets whether labour is calculated, also for the pages that change the lines. */
  private setAutoCalcLabour(isOn: boolean): void {
    this.autoCalcLabor = isOn;
    this.navParamsService.navParams['isAutoCalcLabour'] = isOn;
  }

  private reportState(): void {
    const { heading, section } = this.form.getRawValue();
    this.isDoneBtnEnabled ||= !!heading && (this.isServiceTypeQuote || !!section);
    this.observableService.setCCDoneBtnStatus({
      isEditedCostCentre: !!this.open.costCentre && this.hasEdits,
      isNewCostCentre: this.isNewCostCentre,
      isDoneBtnEnabled: this.isDoneBtnEnabled && !this.open.isGone,
    });
  }

  private async save(): Promise<boolean> {
    if (!(await this.networkService.ensureOnline())) return false;
    const { open } = this;
    // An earlier try may have created the cost centre and failed only after that. It then only has to be read.
    const isSaved = (!!open.costCentreTarVEXId && !this.hasEdits) || (await this.sendForm());
    if (open.costCentreTarVEXId) await this.getProjectInfo();
    return isSaved && !!open.costCentre;
  }

  /**
   * Sends the whole form of a new cost centre. For an existing one, only what was changed here is sent, because the
   * office may have changed the rest.
   */
  private async sendForm(): Promise<boolean> {
    const { costCentreId, form, newTaxCodes, open, savedName, savedType, selectedSetupCostCenters } = this;
    const { description, heading: Name, section } = form.getRawValue();
    open.selectedSection = open.projectInfo.getSectionData(section) ?? open.selectedSection;
    const isNew = !open.costCentreTarVEXId;
    const hasNotes = isNew || this.hasNewNotes;
    const Description = isNew || !hasNotes ? description : await this.mergeDescription(description);
    if (Description === undefined) return false;
    this.savedNotes.push(description);
    const type = this.setupCostCentersService.getCostCentreData(selectedSetupCostCenters, costCentreId!);
    const isSent = await open.save({
      // The office may no longer offer this type. In that case it isn't sent.
      ...(type && costCentreId !== savedType && { CostCenter: type.tarVEXId }),
      ...(hasNotes && { Description }),
      ...(Name !== savedName && { Name }),
      ...(newTaxCodes.Material !== -1 && { ItemTaxCodeId: newTaxCodes.Material }),
      ...(newTaxCodes.Labour !== -1 && { LabourTaxCodeId: newTaxCodes.Labour }),
    });
    if (!isSent) {
      if (Name !== savedName) this.savedName = undefined;
      if (costCentreId !== savedType) this.savedType = undefined;
      this.notesHasChanged ||= hasNotes;
      return false;
    }
    this.savedName = Name;
    this.savedType = costCentreId;
    this.notesHasChanged = false;
    form.markAsPristine();
    this.savedNotes = [description];
    this.newTaxCodes = { Material: -1, Labour: -1 };
    return true;
  }

  /**
   * Adds what the office has written meanwhile to the description. Returns nothing if that can't be read from the
   * server.
   */
  private async mergeDescription(description: string): Promise<string | undefined> {
    await this.getProjectInfo();
    const { costCentre, projectInfo } = this.open;
    return costCentre && !projectInfo.isOutdated
      ? mergeNotes(description, this.savedNotes, costCentre.notes ?? '')
      : undefined;
  }

  private mayGoOnWithoutSaving(): Promise<boolean> {
    return this.alertService.confirm({
      type: 'discard',
      title: this.translate.instant('The cost centre could not be saved.'),
      proceedText: this.translate.instant('Continue without saving'),
    });
  }
}
