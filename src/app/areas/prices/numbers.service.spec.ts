import { TestBed } from '@angular/core/testing';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { NumbersService } from './numbers.service';
import { TaxCodeService } from './tax-code.service';

const taxCode = (tarVEXId: number, rate: number, more = {}) => ({ tarVEXId, rate, archived: false, ...more });

describe('NumbersService', () => {
  const config = { getIncTax: async () => true, isUSBuild: async () => false };
  const user = {
    defaultCompany: { currency: 'AUD' },
    assignedCompanies: [
      { id: 2, currency: 'NZD' },
      { id: 3, currency: 'GBP' },
      { id: 4, currency: 'ZAR' },
      { id: 5, currency: 'JPY' },
    ],
  };
  const userService = { get: vi.fn() };
  const taxCodes = [
    taxCode(1, 50, { archived: true, isPartDefault: true, isLabourDefault: true }),
    taxCode(2, 10, { isPartDefault: true }),
    taxCode(3, 20, { isLabourDefault: true }),
  ];
  let numbers: NumbersService;

  beforeEach(async () => {
    userService.get.mockResolvedValue(user);
    TestBed.configureTestingModule({
      providers: [
        { provide: ConfigService, useValue: config },
        { provide: UserService, useValue: userService },
        { provide: TaxCodeService, useValue: { get: async () => taxCodes } },
      ],
    });
    numbers = TestBed.inject(NumbersService);
    await numbers.loadCountryCurrencies();
  });

  it.each([
    [1234.5, {}, '$1,234.50'],
    [1.005, {}, '$1.01'],
    [2.675, {}, '$2.68'],
    [-0.125, {}, '-$0.13'],
    [-0.001, {}, '$0.00'],
    [1e-7, {}, '$0.00'],
    [undefined, {}, '$0.00'],
    [{ taxInc: 110, taxExc: 100 }, {}, '$110.00'],
    [200, { discount: 10 }, '$180.00'],
    [5, { companyId: 2 }, '$5.00'],
    [-3, { companyId: 3 }, '-£3.00'],
    [5, { companyId: 4 }, 'R5.00'],
    [1234.5, { companyId: 5 }, '¥1,235'],
    [5, { companyId: 99 }, '$5.00'],
    [12.5, { priceLabel: ' / hr', showTaxLabel: true }, '$12.50 / hr Inc Tax'],
  ])('shows %j with %j as %s', (amount, options, text) => expect(numbers.formatCurrency(amount, options)).toBe(text));

  it('shows prices without tax in the United States', () => {
    numbers.isUSBuild = true;
    expect(numbers.formatCurrency({ taxInc: 110, taxExc: 100 })).toBe('$100.00');
  });

  it('takes a discount only from a number', () => {
    expect([10, 0, NaN, undefined].map(discount => numbers.getDiscountAmount(200, { discount }))).toEqual([
      20, 0, 0, 0,
    ]);
  });

  it('keeps the currency that it knows while nobody is logged in', async () => {
    numbers.setDefaultCurrency({ ...user, defaultCompany: {} } as never);
    expect(numbers.formatCurrency(1)).toBe('$1.00');
    numbers.defaultCurrency = 'EUR';
    userService.get.mockResolvedValue(null);
    await numbers.loadCountryCurrencies();
    expect(numbers.formatCurrency(1)).toBe('€1.00');
  });

  it.each<[string, number | undefined, boolean, number, number]>([
    ['the default for parts', undefined, false, 110, 100],
    ['the default for labour', 0, true, 120, 110 / 1.2],
    ['the code itself, archived or not', 1, false, 150, 110 / 1.5],
    ['no code for an id that matches none', 99, false, 100, 110],
  ])('taxes with %s', async (_, id, isLabour, withTax, withoutTax) => {
    expect(await numbers.getPriceTaxInc('100', id, isLabour)).toBe(withTax);
    expect(await numbers.getPriceTaxRemoved(110, id, isLabour)).toBeCloseTo(withoutTax, 10);
  });
});
