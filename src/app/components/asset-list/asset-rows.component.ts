import { AsyncPipe, NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, booleanAttribute } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { TranslatePipe } from '@ngx-translate/core';
import { AssetTypeNamePipe } from '../asset-type-name/asset-type-name.pipe';
import { AttachmentButtonComponent } from '../attachment-button/attachment-button.component';
import { DateFormatPipe } from '../date-format/date-format.pipe';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { AssetRow, groupedByType } from './asset-row';
import { ServiceLevelNamePipe } from './service-level-name.pipe';

/** A page of a list of assets, under their types. One row at a time shows all about its asset. */
@Component({
  selector: 'asset-rows',
  templateUrl: './asset-rows.component.html',
  styleUrl: './asset-rows.component.scss',
  imports: [
    AssetTypeNamePipe,
    AsyncPipe,
    AttachmentButtonComponent,
    DateFormatPipe,
    IonBadge,
    IonButton,
    IonCard,
    IonIcon,
    IonSkeletonText,
    NgTemplateOutlet,
    PreventDoubleClickDirective,
    ServiceLevelNamePipe,
    TranslatePipe,
  ],
  host: { '[style.--digits]': 'digits' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetRowsComponent<Asset> {
  @Input({ required: true }) set rows(rows: AssetRow<Asset>[]) {
    this.groups = groupedByType(rows);
    this.digits = Math.max(1, ...rows.map(({ walkOrder }) => String(walkOrder ?? '').length));
  }

  @Input() isLoading = false;
  /** Whether no asset can be added to the cost centre. Tests can still be looked at. */
  @Input() isReadOnly = false;
  @Input() opened?: Asset;
  @Output() readonly openedChange = new EventEmitter<Asset | undefined>();
  /** Whether a tap beside the buttons of a row leads to the test, too, instead of opening the row. */
  @Input({ transform: booleanAttribute }) tapTests = false;
  @Input() companyID = 0;
  /** Gives the ids of the record whose attachments an open row leads to. Without it, the row has no button for them. */
  @Input() attachmentsOf?: (asset: Asset) => { tarVEXId?: number; id: string };

  /**
   * The asset that the technician wants to test. One with the status `elsewhere` must be added to the cost centre
   * first.
   */
  @Output() readonly chosen = new EventEmitter<Asset>();
  @Output() readonly details = new EventEmitter<Asset>();

  protected groups: AssetRow<Asset>[][] = [];
  /** How many digits the longest walk order has. The column of walk orders gets this width. */
  protected digits = 1;

  /** Opens or closes a row, and scrolls until all of it can be seen. */
  protected toggle({ asset }: AssetRow<Asset>, element: HTMLElement): void {
    this.openedChange.emit(asset === this.opened ? undefined : asset);
    requestAnimationFrame(() => element.scrollIntoView({ block: 'nearest', behavior: 'smooth' }));
  }

  protected tap(row: AssetRow<Asset>, element: HTMLElement): void {
    if (!this.tapTests && row.missing === undefined) this.toggle(row, element);
    else if (row.status !== 'elsewhere' || !this.isReadOnly) this.chosen.emit(row.asset);
  }
}
