import { Directive, OnInit, ViewChild, inject } from '@angular/core';
import { FormControl, FormRecord, FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AssetType } from '../../../areas/assets/asset-type';
import { AssetService } from '../../../areas/assets/asset.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ServerRecord } from '../../../base/store/server-record';
import { CustomFieldsComponent, CustomFieldsForm } from '../../../components/custom-fields/custom-fields.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { AssetContractComponent } from '../asset-contract/asset-contract.component';
import { ContractChoice } from '../asset-contract/contract-choice';
import { WalkOrderComponent } from '../walk-order/walk-order.component';

/** The imports of `new-asset.html`, the template that `asset-new` and `asset-new-v2` share. */
export const NEW_ASSET_PARTS = [
  AssetContractComponent,
  CustomFieldsComponent,
  IonButton,
  IonContent,
  IonFooter,
  IonItem,
  IonLabel,
  IonList,
  IonListHeader,
  IonRadio,
  IonRadioGroup,
  IonSelect,
  IonSelectOption,
  IonToggle,
  IonToolbar,
  FormsModule,
  PageHeaderComponent,
  PreventDoubleClickDirective,
  TranslatePipe,
  WalkOrderComponent,
];

/** What the technician wants to do after saving the asset. Each action has a button. */
export type AssetAction = 'DONE' | 'TEST' | 'COPY' | 'NEW' | 'AddAttachments';

/** The page on which a technician adds an asset to the site, and in the same step to the cost centre. */
@Directive()
export abstract class NewAsset implements OnInit {
  private readonly alertService = inject(AlertService);
  protected readonly assetService = inject(AssetService);
  protected readonly contractChoice = inject(ContractChoice);
  private readonly dateTimeService = inject(DateTimeService);
  protected readonly logService = inject(LogService);
  protected readonly navController = inject(NavController);
  protected readonly navParamsService = inject(NavParamsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  protected readonly toastService = inject(ToastService);
  protected readonly translate = inject(TranslateService);

  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  protected readonly assetTypes = this.navParamsService
    .get<AssetType[]>('assetTypes')
    .filter(({ removed }) => !removed);
  protected readonly startDate = this.projectInfo.dueDate || this.navParamsService.get<string>('currentDate', '');
  protected readonly startDateText = this.startDate && this.dateTimeService.formatNumberDate(this.startDate);

  /** The id of the new asset. It stays the same if saving is tried again, so that there is only one asset. */
  protected id: string = crypto.randomUUID();
  protected assetType?: AssetType;
  protected form?: CustomFieldsForm;
  protected readonly walkOrder = new FormControl(String(this.navParamsService.get('walkOrderOfLastAsset', '')), {
    nonNullable: true,
  });
  protected serviceLevels: ServerRecord[] = [];
  protected serviceLevelID = 0;
  protected autoAddServiceLevels = true;
  protected isAllowChangingContract = false;

  /** The buttons of the page. The usual next step comes first. */
  protected abstract readonly actions: [AssetAction, string][];

  /** The form of each type that was chosen, so that typed text is back when that type is chosen again. */
  private forms = new Map<AssetType, CustomFieldsForm>();
  @ViewChild(CustomFieldsComponent) private readonly fieldsComponent!: CustomFieldsComponent;
  private isSaving = false;

  /** Saves the asset here or on the server, or tells the technician why that failed. */
  protected abstract save(): Promise<boolean>;
  protected abstract openTest(): Promise<unknown>;
  protected abstract getNextWalkOrder(): number | Promise<number>;

  async ngOnInit(): Promise<void> {
    void this.loadContracts();
    const { serviceAssets } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowChangingContract = !!serviceAssets.allowChangingCustomerContract;
  }

  protected changeAssetType(type?: AssetType): void {
    this.assetType = type;
    this.form = type && this.makeFormGroup(type);
    const none = { serviceLevelID: 0, serviceLevelName: this.translate.instant('No service') };
    this.serviceLevels = type?.serviceLevels.length ? [none, ...type.serviceLevels] : [];
    if (type && !this.serviceLevels.some(({ serviceLevelID }) => serviceLevelID === this.serviceLevelID))
      this.serviceLevelID = 0;
  }

  protected async navigateBack(): Promise<void> {
    const isLeft =
      !this.assetType ||
      (await this.alertService.confirm(
        {
          type: 'discard',
          title: this.translate.instant('Your changes are not saved.'),
          proceedText: this.translate.instant('Discard'),
        },
        true,
      ));
    if (isLeft) await this.navController.pop();
  }

  protected async done(action: AssetAction): Promise<void> {
    if (this.isSaving) return;
    if (this.form!.invalid) return this.fieldsComponent.showFaults();
    this.isSaving = true;
    try {
      if (!(await this.save())) return;
      this.id = crypto.randomUUID();
      await this.actionToPerFormAfterAssetSubmit(action);
    } finally {
      this.isSaving = false;
    }
  }

  /** The fields of the type with what was entered. */
  protected getCustomFields(): ServerRecord[] {
    const values = this.form!.getRawValue();
    return this.assetType!.customFields.map(field => ({ ...field, fieldValue: values[field['fieldID']] }));
  }

  protected getWalkOrder(): number | null {
    return this.walkOrder.value ? Number(this.walkOrder.value) : null;
  }

  protected async actionToPerFormAfterAssetSubmit(action: AssetAction): Promise<void> {
    this.logService.log('asset-new.page, actionToPerFormAfterAssetSubmit: Added new asset.');
    void this.toastService.presentToast(this.translate.instant('New asset added'));
    if (action === 'DONE') await this.navController.pop();
    if (action === 'TEST') await this.openTest();
    if (action === 'NEW') {
      this.forms = new Map();
      this.changeAssetType();
      this.resetContract();
    }
    if (action === 'NEW' || action === 'COPY') this.walkOrder.setValue(String(await this.getNextWalkOrder()));
  }

  protected resetContract(): void {
    this.contractChoice.takeDefault();
  }

  private async loadContracts(): Promise<void> {
    await this.contractChoice.load();
    // A contract that was chosen meanwhile stays.
    if (!this.contractChoice.contract.id) this.contractChoice.takeDefault();
  }

  private makeFormGroup(type: AssetType): CustomFieldsForm {
    const form =
      this.forms.get(type) ??
      new FormRecord(
        Object.fromEntries(
          type.customFields.map(field => [
            field['fieldID'],
            new FormControl<string | null>(
              field['fieldValue'] ?? '',
              this.assetService.getFormValidatorsForCustomField(field),
            ),
          ]),
        ),
      );
    this.forms.set(type, form);
    return form;
  }
}
