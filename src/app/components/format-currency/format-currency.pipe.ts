import { Pipe, PipeTransform, inject } from '@angular/core';
import { NumbersService } from '../../areas/prices/numbers.service';

/** An amount in the company's currency, be it a number or a text such as $1,234.50. */
@Pipe({ name: 'formatCurrency' })
export class FormatCurrencyPipe implements PipeTransform {
  private readonly numbersService = inject(NumbersService);

  transform(value: unknown, { showTaxLabel }: { showTaxLabel?: string } = {}): string {
    const amount = typeof value === 'string' ? Number(value.replace(/[$,]/g, '')) : value || 0;
    if (typeof amount !== 'number') return '';
    const text = this.numbersService.formatCurrency(amount);
    return showTaxLabel ? `${text} ${showTaxLabel}` : text;
  }
}
