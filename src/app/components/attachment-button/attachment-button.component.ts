import { ChangeDetectionStrategy, Component, Input, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AttachmentOwner } from '../../areas/attachments/attachment-tabs.service';
import { RecordAttachmentsService, RecordWithAttachments } from '../../areas/attachments/record-attachments.service';
import { LoadStatus } from '../../base/basics/load-status';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ObservableService } from '../../base/basics/observable.service';
import { NetworkService } from '../../base/device/network.service';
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
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly recordAttachmentsService = inject(RecordAttachmentsService);

  /** The record, by the server's id and the local one. */
  @Input() tarVEXId?: number | null;
  @Input() id?: number | string | null;
  @Input({ required: true }) typeOfAttachment!: RecordWithAttachments['type'];
  @Input() additionalObject?: AttachmentOwner['additionalObject'] & { isQuote?: boolean };
  @Input() companyID = 0;

  /** Whether files can be added and deleted on the page that opens. */
  @Input() isEditable = false;
  @Input() fillOption: 'clear' | 'outline' | 'solid' = 'clear';
  @Input() isDisabled = false;
  /** Whether the list of files is downloaded when the button first shows. */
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
    const { companyID, id, tarVEXId, typeOfAttachment: type, isEditable, additionalObject } = this;
    const { navParams } = this.navParamsService;
    this.navParamsService.navParams = { ...navParams, companyID, id, tarVEXId, type, isEditable, additionalObject };
    this.logService.log(
      `attachment-button-component, openAttachments(): ID is ${id}, tarVEXId is ${tarVEXId}, and attachment type is ${type}`,
    );
    return this.navController.navigateForward('/common-attachments');
  }

  /** Makes the type match `isQuote`. A job and a quote may have the same number, but not the same files. */
  private correctType(): void {
    const type = this.isQuote ? 'quotes' : 'jobs';
    if (!['jobs', 'quotes'].includes(this.typeOfAttachment) || this.typeOfAttachment === type) return;
    const expected = this.isQuote ? 'quote' : 'job';
    this.logService.log(`[AttachmentButtonComponent] attachment type mismatch: should be ${expected}`);
    this.typeOfAttachment = type;
  }

  private async downloadAttachmentsInfo(tarVEXId: number): Promise<void> {
    this.downloadStatus = 'loading';
    let status: LoadStatus = 'complete';
    try {
      await this.recordAttachmentsService.update(this.record, tarVEXId);
    } catch (error) {
      this.logService.err('[AttachmentButtonComponent] downloadAttachmentsInfo()', error);
      status = 'error';
    }
    await this.lengthOfAttachments();
    this.downloadStatus = status;
  }

  /** Counts the files. If that fails, the number stays as it is. */
  private async lengthOfAttachments(): Promise<void> {
    try {
      this.tarVEXId ||= await this.recordAttachmentsService.findServerId(this.record);
      this.attachmentsLength = await this.recordAttachmentsService.count(this.record);
    } catch (error) {
      this.logService.err('[AttachmentButtonComponent] lengthOfAttachments()', error);
    }
  }

  private get record(): RecordWithAttachments {
    const { typeOfAttachment: type, tarVEXId, id, companyID, isQuote, siteID, assetTypeID } = this;
    return { type, tarVEXId, id, companyID, isQuote, siteID, assetTypeID };
  }
}
