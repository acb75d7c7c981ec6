/*
 * Prepares a job's billing sections for display and offers events through which taps and the
 * chosen category reach the parent. Each change of an input rebuilds two parts, ordinary sections
 * first and variations second, with the amount of each row formatted as text. The title of the
 * second part is loaded once and arrives later, so both the rebuild and `ngOnInit` write it.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  OnInit,
  Output,
  booleanAttribute,
  inject,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { AccountingCategory, BillingRow, BillingSection, InvoiceTotals } from '../../../areas/billing/job-billing';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { CommonService } from '../../../base/server/common.service';
import { LabourWarningComponent } from '../../../components/cost-centre/labour-warning.component';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';

/** What a job comes to before it is invoiced: its cost centres, the sum, and the accounting category of the invoice. */
@Component({
  selector: 'job-billing',
  templateUrl: './job-billing.component.html',
  styleUrl: './job-billing.component.scss',
  imports: [
    FormatCurrencyPipe,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSelect,
    IonSelectOption,
    LabourWarningComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class JobBillingComponent<Row extends BillingRow> implements OnChanges, OnInit {
  private readonly commonService = inject(CommonService);
  private readonly numbersService = inject(NumbersService);

  @Input({ required: true }) customerName!: string;
  @Input({ required: true }) site!: string;
  @Input({ required: true }) sections!: BillingSection<Row>[];
  @Input({ required: true }) totals!: InvoiceTotals;
  /** The company of the job. It decides the currency of the amounts. */
  @Input({ required: true }) money!: { companyId: number | null };
  @Input({ required: true }) categories!: AccountingCategory[];
  @Input() selectedCategory?: number;
  @Output() readonly selectedCategoryChange = new EventEmitter<number>();
  /** Whether brackets mark earlier invoices as deducted. */
  @Input({ transform: booleanAttribute }) isInvoicedDeducted = false;
  /** Whether the tax codes of the job may be changed. */
  @Input() canEditTax = false;
  @Output() readonly taxTapped = new EventEmitter<void>();
  @Output() readonly rowTapped = new EventEmitter<{ row: Row; section: BillingSection<Row> }>();

  /**
   * Holds exactly two entries after the first `ngOnChanges`, even if one has no sections;
   * `ngOnInit` relies on index 1.
   */
  protected parts: { title: string; sections: BillingSection<Row & { amount: string }>[] }[] = [];
  protected isTimeDifferent = false;

  /**
   * Kept apart from `parts`, because each rebuild creates new part objects and would otherwise
   * lose the loaded title.
   */
  private ccTypeTitle = '';

  ngOnChanges(): void {
    const { money, numbersService, sections } = this;
    // Sections and rows are copied, so the added `amount` doesn't end up in the objects of the
    // parent.
    const shown = sections.map(section => ({
      ...section,
      rows: section.rows.map(row => ({ ...row, amount: numbersService.formatCurrency(row, money) })),
    }));
    // One such row in any section is enough to set the flag for the whole job.
    this.isTimeDifferent = sections.some(({ rows }) => rows.some(row => row.isTimeDifferent));
    // Order is kept within each part: sections A, B and C with B as a variation give [A, C] and
    // [B]. Until the title is loaded, the second part has an empty one.
    this.parts = [
      { title: '', sections: shown.filter(({ isVariation }) => !isVariation) },
      { title: this.ccTypeTitle, sections: shown.filter(({ isVariation }) => isVariation) },
    ];
  }

  async ngOnInit(): Promise<void> {
    this.ccTypeTitle = await this.commonService.getCostCenterTypeTitle();
    // Angular runs `ngOnChanges` before `ngOnInit` when inputs are bound, so the entry exists.
    // `parts` is read after the await because an input may have changed and replaced it meanwhile.
    this.parts[1].title = this.ccTypeTitle;
  }
}
