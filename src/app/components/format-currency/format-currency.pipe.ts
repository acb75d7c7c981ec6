import { Pipe, PipeTransform, inject } from '@angular/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { readAmount } from '../../base/basics/money';

/**
 * An amount in the currency of the given company, or else of the user's. Takes a number or a text such as $1,234.50.
 */
@Pipe({ name: 'formatCurrency' })
export class FormatCurrencyPipe implements PipeTransform {
  private readonly numbersService = inject(NumbersService);

  transform(
    value: unknown,
    { showTaxLabel, companyId }: { showTaxLabel?: string; companyId?: number | null } = {},
  ): string {
    const amount = typeof value === 'string' ? readAmount(value) : value || 0;
    if (typeof amount !== 'number') return '';
    const text = this.numbersService.formatCurrency(amount, { companyId });
    return showTaxLabel ? `${text} ${showTaxLabel}` : text;
  }
}
