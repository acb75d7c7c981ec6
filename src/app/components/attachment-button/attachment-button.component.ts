import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonBadge, IonButton, IonSkeletonText, NavController } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AssetDBService } from '../../services/assets/asset-db.service';
import { CostCenterAssetsDBService } from '../../services/assets/costcenter-assets-db.service';
import { AttachmentDBService } from '../../services/attachments/attachment-db.service';
import {
  AttachmentLists,
  AttachmentSaveApiDataService,
} from '../../services/attachments/attachment-save-api-data.service';
import { AttachmentsAPIService } from '../../services/attachments/attachments-api.service';
import { NetworkService } from '../../services/device/network.service';
import { LoadStatus } from '../../services/shell/load-status';
import { LogService } from '../../services/shell/log.service';
import { NavParamsService } from '../../services/shell/nav-params.service';
import { ObservableService } from '../../services/shell/observable.service';
import { ATTACHMENT_OWNERS } from '../../services/store/attachment';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';

/** Tells how many files a record has, with those of its site or of its asset type, and leads to them. */
@Component({
  selector: 'app-attachment-button',
  templateUrl: './attachment-button.component.html',
  styleUrl: './attachment-button.component.scss',
  imports: [IonBadge, IonButton, IonSkeletonText, PreventDoubleClickDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AttachmentButtonComponent implements OnInit {
  private readonly assetDBService = inject(AssetDBService);
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentSaveApiDataService = inject(AttachmentSaveApiDataService);
  private readonly attachmentsAPIService = inject(AttachmentsAPIService);
  private readonly costCenterAssetsDBService = inject(CostCenterAssetsDBService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);

  /** The record: its server id, and its local one, under which files are kept while the server doesn't know it. */
  @Input() tarVEXId?: number | null;
  @Input() id?: number | string | null;
  @Input({ required: true }) typeOfAttachment!: (typeof ATTACHMENT_OWNERS)[number];
  @Input() additionalObject?: { siteId?: number | null; isQuote?: boolean; assetTypeID?: number | null };
  @Input() companyID = 0;

  /** For the page with the files. */
  @Input() isEditable = false;
  @Input() fillOption: 'clear' | 'outline' | 'solid' = 'clear';
  @Input() isDisabled = false;
  /** Whether the server is asked at the start. */
  @Input() downloadAttachments = true;

  siteID = 0;
  isQuote = false;
  assetTypeID = 0;
  attachmentsLength = 0;
  downloadStatus?: LoadStatus;

  constructor() {
    inject(ObservableService)
      .updateAttachmentLength.pipe(takeUntilDestroyed())
      .subscribe(() => void this.lengthOfAttachments());
  }

  async ngOnInit(): Promise<void> {
    this.siteID = this.additionalObject?.siteId ?? 0;
    this.isQuote = this.additionalObject?.isQuote ?? false;
    this.assetTypeID = this.additionalObject?.assetTypeID ?? 0;
    this.correctType();
    const isAsked = this.tarVEXId && this.downloadAttachments && (await firstValueFrom(this.networkService.isOnline$));
    await (isAsked ? this.downloadAttachmentsInfo(this.tarVEXId!) : this.lengthOfAttachments());
  }

  openAttachments(): Promise<boolean> {
    const { companyID, id, tarVEXId, typeOfAttachment: type, isEditable } = this;
    this.navParamsService.navParams = {
      ...this.navParamsService.navParams,
      ...{ companyID, id, tarVEXId, type, isEditable },
    };
    this.logService.log(
      `attachment-button-component, openAttachments(): ID is ${id}, tarVEXId is ${tarVEXId}, and attachment type is ${type}`,
    );
    return this.navController.navigateForward('/common-attachments');
  }

  /** A job and a quote may share a number. */
  private correctType(): void {
    const mismatch = '[AttachmentButtonComponent] attachment type mismatch: should be';
    if (this.isQuote && this.typeOfAttachment === 'jobs') {
      this.logService.log(`${mismatch} quote`);
      this.typeOfAttachment = 'quotes';
    } else if (!this.isQuote && this.typeOfAttachment === 'quotes') {
      this.logService.log(`${mismatch} job`);
      this.typeOfAttachment = 'jobs';
    }
  }

  private async downloadAttachmentsInfo(tarVEXId: number): Promise<void> {
    this.downloadStatus = 'loading';
    let status: LoadStatus = 'complete';
    try {
      await this.update(tarVEXId);
    } catch (error) {
      this.logService.err('[AttachmentButtonComponent] downloadAttachmentsInfo()', error);
      status = 'error';
    }
    await this.lengthOfAttachments();
    this.downloadStatus = status;
  }

  /** Without an answer nothing that is stored changes. */
  private async update(tarVEXId: number): Promise<void> {
    const { typeOfAttachment: type, siteID, assetTypeID, attachmentSaveApiDataService: store } = this;
    const askedAt = performance.now();
    const stored = await store.getLocalAttachmentsFromDb(tarVEXId, type, siteID, assetTypeID);
    const answer = await this.download(tarVEXId);
    await store.handleUpdateAttachments(answer, stored, askedAt);
    if (type !== 'assetTestResult') await store.updateAttachmentFolders(answer);
  }

  private download(tarVEXId: number): Promise<AttachmentLists> {
    const { attachmentsAPIService: api, typeOfAttachment: type, companyID } = this;
    switch (type) {
      case 'jobs':
      case 'quotes':
        return api.downloadProjectAttachments(tarVEXId, this.siteID, companyID, this.isQuote);
      case 'tasks':
        return api.downloadAttachmentsTaskAttachments([tarVEXId], companyID);
      case 'assets':
      case 'assetTypes':
        return this.downloadAssetAttachments(tarVEXId);
      default:
        return api.downloadAttachmentByTypeAndId(type, tarVEXId, companyID);
    }
  }

  private async downloadAssetAttachments(tarVEXId: number): Promise<AttachmentLists> {
    const download = (type: string, id: number) =>
      this.attachmentsAPIService.downloadAttachmentByTypeAndId(type, id, this.companyID);
    const answers = await Promise.all([download('assets', tarVEXId), download('assetTypes', this.assetTypeID)]);
    return {
      Attachments: answers.flatMap(({ Attachments = [] }) => Attachments),
      AttachmentFolders: answers.flatMap(({ AttachmentFolders = [] }) => AttachmentFolders),
      AttachmentIds: Object.assign({}, ...answers.map(({ AttachmentIds }) => AttachmentIds)),
    };
  }

  /** What can't be counted leaves the number as it is. */
  private async lengthOfAttachments(): Promise<void> {
    try {
      await this.loadAttachmentParentID();
      const counts = this.getOwners().flatMap(([id, type]) =>
        id ? this.attachmentDBService.getAttachmentCount(id, type) : [],
      );
      this.attachmentsLength = (await Promise.all(counts)).reduce((sum, count) => sum + count, 0);
    } catch (error) {
      this.logService.err('[AttachmentButtonComponent] lengthOfAttachments()', error);
    }
  }

  /** The server may know an asset by now that it didn't when the page was opened. */
  private async loadAttachmentParentID(): Promise<void> {
    if (this.tarVEXId || !this.id) return;
    const id = String(this.id);
    if (this.typeOfAttachment === 'assets') this.tarVEXId = (await this.assetDBService.getById(id))?.tarVEXId;
    if (this.typeOfAttachment === 'assetTestResult')
      this.tarVEXId = (await this.costCenterAssetsDBService.getById(id))?.tarVEXId;
  }

  /** Whose files count. A file that was taken before the server knew an asset may still hang on the local id. */
  private getOwners(): [id: number | string | null | undefined, type: string][] {
    const { id, tarVEXId, typeOfAttachment: type } = this;
    switch (type) {
      case 'assets':
      case 'assetTypes':
        return [
          [tarVEXId, 'assets'],
          [id, 'assets'],
          [this.assetTypeID, 'assetTypes'],
        ];
      case 'assetTestResult':
        return [
          [tarVEXId, type],
          [id, type],
        ];
      case 'jobs':
      case 'quotes':
        return [
          [tarVEXId || id, type],
          [this.siteID, 'sites'],
        ];
      default:
        return [[tarVEXId || id, type]];
    }
  }
}
