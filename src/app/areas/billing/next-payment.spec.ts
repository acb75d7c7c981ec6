import { NextPayment } from './next-payment';

type Step = [field: 'percentage' | 'amount', typed: string, isLeft?: boolean];

/** Takes each step as a technician does: enters the field, types into it and leaves it, unless `isLeft` is false. */
function pay(due: number, steps: Step[], label = '$'): NextPayment {
  const payment = new NextPayment(due, label);
  for (const [field, typed, isLeft = true] of steps) {
    if (field === 'percentage') {
      payment.enterPercentage();
      payment.typePercentage(typed);
      if (isLeft) payment.leavePercentage();
    } else {
      payment.enterAmount();
      payment.typeAmount(typed);
      if (isLeft) payment.leaveAmount();
    }
  }
  return payment;
}

it.each<[string, number, Step[], string, string, number, boolean]>([
  ['all that is due', 425.15, [], '100%', '$425.15', 425.15, true],
  ['a share while it is typed', 200, [['percentage', '50', false]], '50', '$100', 100, true],
  ['a share', 200, [['percentage', '12.5']], '12.5%', '$25', 25, true],
  ['half a cent goes up', 1234.6, [['percentage', '2.5']], '2.5%', '$30.87', 30.87, true],
  ['half a cent that the calculation makes smaller', 1.15, [['percentage', '70']], '70%', '$0.81', 0.81, true],
  ['more than all while it is typed', 200, [['percentage', '150', false]], '150', '$200', 200, false],
  ['more than all', 200, [['percentage', '150']], '100%', '$200', 200, true],
  ['no share while it is typed', 200, [['percentage', '0', false]], '0', '$0', 0, false],
  ['no share', 200, [['percentage', '0']], '100%', '$200', 200, true],
  ['an emptied share', 200, [['percentage', '']], '100%', '$200', 200, true],
  ['an amount', 200, [['amount', '50']], '25%', '$50.00', 50, true],
  ['an amount while it is typed', 200, [['amount', '$50.5', false]], '25.25%', '$50.5', 50.5, true],
  ['an amount by a number pad with a comma', 2000, [['amount', '12,5']], '0.63%', '$12.50', 12.5, true],
  ['a grouped amount', 2000, [['amount', '1,234.50']], '61.73%', '$1234.50', 1234.5, true],
  ['an amount grouped by points', 2000, [['amount', '1.234,50']], '61.73%', '$1234.50', 1234.5, true],
  ['grouped thousands', 2000, [['amount', '1,234']], '61.7%', '$1234.00', 1234, true],
  ['a larger amount while it is typed', 200, [['amount', '300', false]], '100%', '300', 300, false],
  ['a larger amount', 200, [['amount', '300']], '100%', '$200.00', 200, true],
  ['a tiny amount', 50000, [['amount', '0.001', false]], '0.01%', '0.001', 0.01, true],
  ['nothing while it is typed', 200, [['amount', '0', false]], '100%', '0', 0, false],
  ['only a point', 200, [['amount', '.']], '100%', '$200.00', 200, true],
])('the next payment after typing: %s', (_, due, steps, percentage, amount, paid, isPossible) => {
  const payment = pay(due, steps);
  expect([payment.payingPercentageString, payment.payingAmountString]).toEqual([percentage, amount]);
  expect([payment.payingAmount, payment.isPossible]).toEqual([paid, isPossible]);
});

it('an exact amount stays when its percentage is entered and left unchanged', () => {
  const payment = pay(50000, [['amount', '1234.56']]);
  payment.enterPercentage();
  payment.leavePercentage();
  expect([payment.payingPercentageString, payment.payingAmount]).toEqual(['2.47%', 1234.56]);
});

it('a currency with a point is no part of the amount', () => {
  expect(pay(200, [['amount', 'kr.50']], 'kr.').payingAmountString).toBe('kr.50.00');
});

it.each([
  [100, 2.5, 2.5, 102.5],
  [225.15, 1.5, 3.37725, 228.53],
  [1.005e3, 0.5, 5.025, 1010.03],
  [100, 0, 0, 100],
])('a payment of %d with a finance charge of %d %%', (due, rate, charge, total) => {
  const payment = new NextPayment(due, '$');
  payment.financeChargeRate = rate;
  expect(payment.financeCharge).toBeCloseTo(charge, 10);
  expect(payment.totalWithFinanceCharge).toBe(total);
});

it('what was received is no longer due', () => {
  const payment = pay(145, [['percentage', '40']]);
  expect(payment.payingAmount).toBe(58);
  payment.receive(payment.payingAmount);
  expect([payment.totalAmount, payment.payingAmountString, payment.payingPercentageString]).toEqual([
    87,
    '$87',
    '100%',
  ]);
  payment.receive(payment.payingAmount);
  expect(payment.totalAmount).toBe(0);
  payment.receive(5);
  expect(payment.totalAmount).toBe(0);
});
