import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  OnInit,
  Output,
  ViewChild,
  inject,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { UserService } from '../../../base/server/user.service';
import { ServerRecord } from '../../../base/store/server-record';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { CostCentreRights } from './cost-centre-rights';
import { DiscountFeeOption, DiscountFeeValue, EditDiscountUpFeeComponent } from './edit-discount-up-fee.component';
import { InputWithUpdateBtnComponent } from './input-with-update-btn.component';

type Panel = 'discountFee' | 'subTotal' | 'total';

/**
 * The totals of a cost centre. If the server supports it, the discount, the subtotal and the total can be changed here.
 */
@Component({
  selector: 'cost-centre-totals',
  templateUrl: './cost-centre-totals.component.html',
  styleUrl: './cost-centre-totals.component.scss',
  imports: [
    EditDiscountUpFeeComponent,
    FormatCurrencyPipe,
    InputWithUpdateBtnComponent,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CostCentreTotalsComponent implements OnInit {
  private readonly userService = inject(UserService);

  protected readonly isUsBuild = inject(NumbersService).isUSBuild;

  @Input({ required: true }) companyId!: number | null;
  @Input({ required: true }) rights!: CostCentreRights;
  @Input() isVersionCompatible = false;
  @Input() autoCalcLabor = false;
  /** Sends a change to the server. Returns false if that has failed. */
  @Input({ required: true }) update!: (changes: object) => Promise<boolean>;
  @Output() readonly editTax = new EventEmitter<void>();

  protected costCenterTotal?: ServerRecord;
  protected selectedDiscountFeeValue!: DiscountFeeValue;
  protected base = 0;
  protected isTotalSubtotalAdjusted = false;
  protected openPanel?: Panel;
  protected currencyLabel = '';

  @ViewChild('editor') private readonly editor?: EditDiscountUpFeeComponent | InputWithUpdateBtnComponent;

  /**
   * Scrolls a panel into view when it opens. Below the last amount it would be out of sight, and the keyboard covers
   * the lower half.
   */
  @ViewChild('editor', { read: ElementRef }) protected set opened(editor: ElementRef<HTMLElement> | undefined) {
    editor?.nativeElement.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  /** The totals as the server sends them. Numbers may come as texts. */
  @Input() set totals(totals: ServerRecord | undefined) {
    this.costCenterTotal = totals;
    const discountFee = Number(totals?.['discountFeeValue'] || 0);
    this.selectedDiscountFeeValue = {
      selectOption: discountFee < 0 ? DiscountFeeOption.UP_FEE : DiscountFeeOption.DISCOUNT,
      rate: Math.abs(Number(totals?.['discountFeePercentage'] || 0)),
      amount: Math.abs(discountFee),
    };
    this.base = Number(totals?.['originalSubTotal'] || 0);
    this.isTotalSubtotalAdjusted = Math.trunc(Number(totals?.['adjustedValue'] || 0)) !== 0;
  }

  async ngOnInit(): Promise<void> {
    this.currencyLabel = (await this.userService.getCurrencySymbol(this.companyId)) ?? '';
  }

  /** Whether an amount was typed and "Update" not pressed yet. */
  get isTyped(): boolean {
    return !!this.editor?.canUpdate;
  }

  /** Does the same as pressing "Update", if the button is enabled. */
  updateTyped(): void {
    this.editor?.update();
  }

  protected expandSelectedAdjustablePanel(panel: Panel): void {
    this.openPanel = this.openPanel === panel ? undefined : panel;
  }

  protected updateDiscountFee({ selectOption, rate }: DiscountFeeValue): Promise<void> {
    return this.send({ DiscountFee: selectOption === DiscountFeeOption.UP_FEE ? -rate : rate });
  }

  /** Sends a change and closes its panel. If the change fails, the panel stays open with what was typed. */
  protected async send(changes: object): Promise<void> {
    if (await this.update(changes)) this.openPanel = undefined;
  }
}
