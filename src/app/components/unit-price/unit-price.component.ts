import { ChangeDetectionStrategy, Component, Input, OnChanges, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { PricedValue } from '../../base/basics/money';

/** What one unit costs the customer, and what he saves. Fields that change the price go between the tags. */
@Component({
  selector: 'unit-price',
  template: `
    <ng-content />
    <div>
      <strong>{{ discountedPrice }}</strong>
      <p>
        {{ 'Regular' | translate }}: {{ regularPrice }}<br />
        {{ 'Savings' | translate }}: {{ totalSavings }}
      </p>
    </div>
  `,
  styleUrl: './unit-price.component.scss',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class UnitPriceComponent implements OnChanges {
  private readonly numbersService = inject(NumbersService);

  @Input({ required: true }) price!: PricedValue;
  /** The discount in percent. */
  @Input() discount = 0;
  @Input() companyId?: number;
  /** What the price is for, such as " / hr". */
  @Input() priceLabel = '';

  protected regularPrice = '';
  protected discountedPrice = '';
  protected totalSavings = '';

  ngOnChanges(): void {
    const { companyId, discount, numbersService, price, priceLabel } = this;
    this.regularPrice = numbersService.formatCurrency(price, { companyId, priceLabel, showTaxLabel: true });
    this.discountedPrice = numbersService.formatCurrency(price, { companyId, discount });
    const saved = numbersService.getDiscountAmount(price, { discount });
    this.totalSavings = numbersService.formatCurrency(saved, { companyId });
  }
}
