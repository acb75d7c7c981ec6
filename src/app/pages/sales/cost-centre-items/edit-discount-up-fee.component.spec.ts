import { TestBed } from '@angular/core/testing';
import { DiscountFeeOption, DiscountFeeValue, EditDiscountUpFeeComponent } from './edit-discount-up-fee.component';

const { DISCOUNT, UP_FEE } = DiscountFeeOption;

async function open(base: number, formValues?: DiscountFeeValue) {
  const fixture = TestBed.createComponent(EditDiscountUpFeeComponent);
  fixture.componentRef.setInput('totalToCalculateRate', base);
  if (formValues) fixture.componentRef.setInput('formValues', formValues);
  const updated = vi.fn();
  fixture.componentInstance.updateDiscountFee.subscribe(updated);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const field = (name: string) => page.querySelector<HTMLInputElement>(`[formcontrolname=${name}] input`)!;
  return {
    updated,
    set: async (input: string, value: unknown) => {
      fixture.componentRef.setInput(input, value);
      await fixture.whenStable();
    },
    values: () => [field('rate').value, field('amount').value],
    button: () => page.querySelector('ion-button')!,
    submit: () => page.querySelector('form')!.dispatchEvent(new Event('submit')),
    type: async (name: string, text: string) => {
      field(name).value = text;
      field(name).dispatchEvent(new Event('input', { bubbles: true }));
      await fixture.whenStable();
    },
    choose: async (value: DiscountFeeOption) => {
      const select = page.querySelector('ion-select')!;
      select.value = value;
      select.dispatchEvent(new CustomEvent('ionChange', { detail: { value }, bubbles: true }));
      await fixture.whenStable();
    },
  };
}

it.each([
  ['a rate gives the amount', 200, DISCOUNT, 'rate', '12.5', ['12.5', '25.00']],
  ['a tie rounds away from zero', 1, DISCOUNT, 'rate', '12.5', ['12.5', '0.13']],
  ['no discount exceeds the base', 200, DISCOUNT, 'rate', '150', ['100', '200.00']],
  ['no discount is negative', 200, DISCOUNT, 'rate', '-5', ['0', '0.00']],
  ['a fee has no limit', 200, UP_FEE, 'rate', '150', ['150', '300.00']],
  ['an amount gives the rate', 200, DISCOUNT, 'amount', '25', ['12.5', '25']],
  ['no amount exceeds the base', 200, DISCOUNT, 'amount', '250', ['100', '200']],
  ['without a base an amount has a rate of 0', 0, UP_FEE, 'amount', '30', ['0', '30']],
  ['what is being typed stays', 200, DISCOUNT, 'rate', '12.0', ['12.0', '24.00']],
])('%s', async (_, base, selectOption, name, text, expected) => {
  const { button, type, values } = await open(base, { selectOption, rate: 1, amount: 2 });
  expect(button().disabled).toBe(true);
  await type(name, text);
  expect([values(), button().disabled]).toEqual([expected, false]);
});

it('an empty field changes nothing and can’t be sent, and a fee that becomes a discount is limited', async () => {
  const { button, choose, submit, type, updated, values } = await open(200);
  await type('rate', '');
  expect([values(), button().disabled]).toEqual([['', '0'], true]);
  await choose(UP_FEE);
  await type('rate', '150');
  await choose(DISCOUNT);
  expect(values()).toEqual(['100', '200.00']);
  submit();
  expect(updated).toHaveBeenCalledExactlyOnceWith({ selectOption: DISCOUNT, rate: 100, amount: '200.00' });
});

it.each([
  ['a rate', [['rate', '15']], ['15', '45.00']],
  ['an amount', [['amount', '30']], ['10', '30']],
  [
    'an amount after a rate',
    [
      ['rate', '20'],
      ['amount', '30'],
    ],
    ['10', '30'],
  ],
  [
    'a rate after an amount',
    [
      ['amount', '30'],
      ['rate', '20'],
    ],
    ['20', '60.00'],
  ],
])('what was typed last counts for what was added since, too: %s', async (_, typed, expected) => {
  const { set, type, values } = await open(200);
  for (const [name, text] of typed) await type(name, text);
  for (const base of [0, 300]) await set('totalToCalculateRate', base);
  expect(values()).toEqual(expected);
});

it('an untouched discount shows the server’s rate and amount, to the cent', async () => {
  const { set, values } = await open(300, { selectOption: DISCOUNT, rate: 11.11, amount: 33.34 });
  await set('currencyLabel', '$');
  expect(values()).toEqual(['11.11', '33.34']);
  await set('formValues', { selectOption: DISCOUNT, rate: 11.11, amount: 44.45 });
  expect(values()).toEqual(['11.11', '44.45']);
});
