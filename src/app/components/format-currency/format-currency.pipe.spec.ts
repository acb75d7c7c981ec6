import { TestBed } from '@angular/core/testing';
import { NumbersService } from '../../areas/prices/numbers.service';
import { formatMoney } from '../../base/basics/money';
import { FormatCurrencyPipe } from './format-currency.pipe';

describe('formatCurrency', () => {
  it.each([
    [undefined, undefined, '$0.00'],
    ['', undefined, '$0.00'],
    [1234.5, { showTaxLabel: 'Inc Tax' }, '$1,234.50 Inc Tax'],
    ['1,234.50', undefined, '$1,234.50'],
    ['$1234.50', undefined, '$1,234.50'],
    [{ taxInc: 5 }, { showTaxLabel: 'Inc Tax' }, ''],
  ])('shows %j with %j as "%s"', (value, options, text) => {
    const formatCurrency = (amount: number) => formatMoney(amount, 'AUD');
    TestBed.configureTestingModule({
      providers: [FormatCurrencyPipe, { provide: NumbersService, useValue: { formatCurrency } }],
    });
    expect(TestBed.inject(FormatCurrencyPipe).transform(value, options)).toBe(text);
  });
});
