import { AsyncPipe } from '@angular/common';
import { Directive, OnInit, ViewChild, inject } from '@angular/core';
import { FormControl, FormRecord } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AssetService } from '../../../areas/assets/asset.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { ServerRecord } from '../../../base/store/server-record';
import { AssetTypeNamePipe } from '../../../components/asset-type-name/asset-type-name.pipe';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { CustomFieldsComponent, CustomFieldsForm } from '../../../components/custom-fields/custom-fields.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { AssetContractComponent } from '../asset-contract/asset-contract.component';
import { ContractChoice } from '../asset-contract/contract-choice';
import { WalkOrderComponent } from '../walk-order/walk-order.component';

/** The imports of `asset-details.html`, the template that `asset-details` and `asset-details-v2` share. */
export const ASSET_DETAILS_PARTS = [
  AssetContractComponent,
  AssetTypeNamePipe,
  AsyncPipe,
  AttachmentButtonComponent,
  CustomFieldsComponent,
  IonButton,
  IonCard,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonLabel,
  IonList,
  IonToolbar,
  PageHeaderComponent,
  TranslatePipe,
  WalkOrderComponent,
];

/** The fields of an asset that the page with its details shows. */
interface DescribedAsset {
  tarVEXId: number | null;
  id?: string;
  assetTypeID: number | null;
  walkOrder: number | null;
  fields?: ServerRecord[];
  contractId?: number | null;
  contractName?: string | null;
}

/** The page on which a technician reads and changes the details of an asset. */
@Directive()
export abstract class AssetDetails<T extends DescribedAsset> implements OnInit {
  private readonly alertService = inject(AlertService);
  protected readonly assetService = inject(AssetService);
  protected readonly contractChoice = inject(ContractChoice);
  private readonly navController = inject(NavController);
  protected readonly navParamsService = inject(NavParamsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  protected readonly toastService = inject(ToastService);
  protected readonly translate = inject(TranslateService);

  protected readonly projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  protected abstract readonly asset?: T;
  /** The fields that the asset's type defines. */
  protected abstract readonly customFields: ServerRecord[];
  protected abstract readonly isReadOnly: boolean;

  protected form: CustomFieldsForm = new FormRecord({});
  protected readonly walkOrder = new FormControl('', { nonNullable: true });
  protected isEditing = false;
  protected isAllowEditing = true;
  protected isAllowChangingContract = false;
  /** Files belong to an asset from mobile API 19.0 on. */
  protected readonly hasAttachments: boolean = false;
  protected readonly isDownloadingAttachments = this.navParamsService.get('isDownloadingAttachments', true);

  @ViewChild(CustomFieldsComponent) private readonly fieldsComponent!: CustomFieldsComponent;
  private isSaving = false;

  /** Whether leaving would lose something. */
  protected abstract readonly hasEdits: boolean;

  /** Saves the details, or tells the technician why that failed. */
  protected abstract save(customFields: ServerRecord[], walkOrder: number | null): Promise<boolean>;

  async ngOnInit(): Promise<void> {
    if (!this.asset) return;
    this.contractChoice.start(this.asset);
    this.makeFormGroup();
    const { serviceAssets } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowEditing = !!serviceAssets.editAssetDetails;
    this.isAllowChangingContract = !!serviceAssets.allowChangingCustomerContract;
  }

  protected setEditForm(isEditing: boolean): void {
    this.isEditing = isEditing;
    for (const control of [this.form, this.walkOrder]) {
      if (isEditing) control.enable();
      else control.disable();
    }
  }

  protected cancelChangesSave(): void {
    this.contractChoice.undo();
    this.makeFormGroup();
  }

  protected async saveChanges(): Promise<void> {
    if (this.isSaving) return;
    if (this.form.invalid) return this.fieldsComponent.showFaults();
    this.isSaving = true;
    try {
      const values = this.form.getRawValue();
      const customFields = this.customFields.map(field => ({ ...field, fieldValue: values[field['fieldID']] }));
      // If the technician empties the walk order, the asset keeps its old one.
      const walkOrder = Number(this.walkOrder.value) || this.asset!.walkOrder;
      if (!(await this.save(customFields, walkOrder))) return;
      this.contractChoice.start(this.asset!);
      this.makeFormGroup();
      void this.toastService.presentToast(this.translate.instant('Asset updated.'));
    } finally {
      this.isSaving = false;
    }
  }

  protected async goBack(): Promise<void> {
    const isLeft =
      !this.hasEdits ||
      (await this.alertService.confirm(
        {
          type: 'discard',
          title: this.translate.instant('Confirm'),
          message: this.translate.instant('Going back will discard changes.'),
          proceedText: this.translate.instant('Discard'),
        },
        true,
      ));
    if (isLeft) await this.navController.pop();
  }

  /** Shows the asset as it is stored. */
  private makeFormGroup(): void {
    this.form = new FormRecord(
      Object.fromEntries(
        this.customFields.map(field => {
          const validators = this.assetService.getFormValidatorsForCustomField(field);
          return [field['fieldID'], new FormControl<string | null>(this.valueOf(field['fieldID']), validators)];
        }),
      ),
    );
    this.walkOrder.reset(String(this.asset!.walkOrder ?? ''));
    this.setEditForm(false);
  }

  /** Shows the newly downloaded details. What was typed stays. */
  protected updateForm(): void {
    if (!this.isEditing) return this.makeFormGroup();
    for (const [id, control] of Object.entries(this.form.controls))
      if (!control.dirty) control.setValue(this.valueOf(Number(id)));
    if (!this.walkOrder.dirty) this.walkOrder.setValue(String(this.asset!.walkOrder ?? ''));
  }

  private valueOf(id: number): string {
    return this.asset!.fields?.find(({ fieldID }) => fieldID === id)?.['value'] ?? '';
  }
}
