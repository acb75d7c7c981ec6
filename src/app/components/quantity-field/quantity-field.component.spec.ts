import { TestBed } from '@angular/core/testing';
import { QuantityFieldComponent } from './quantity-field.component';

it('what is typed stays until the field is left, even if the page sets another value, but doesn’t count once it is erased', () => {
  const fixture = TestBed.createComponent(QuantityFieldComponent);
  document.body.append(fixture.nativeElement);
  const set = (value: number) => {
    fixture.componentRef.setInput('value', value);
    fixture.detectChanges();
  };
  // The page accepts nothing below 3.
  fixture.componentInstance.typed.subscribe(quantity => set(Math.max(quantity, 3)));
  set(5);
  const field: HTMLInputElement = fixture.nativeElement.querySelector('input');
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };
  field.focus();
  type('1');
  expect(field.value).toBe('1');
  type('12');
  expect(fixture.componentInstance.value).toBe(12);
  type('1');
  type('');
  expect(fixture.componentInstance.value).toBe(5);
  field.blur();
  expect(field.value).toBe('5');
  set(8 / 3);
  expect(field.value).toBe('2.67');
  set(0.125);
  expect(field.value).toBe('0.125');
  fixture.nativeElement.remove();
});
