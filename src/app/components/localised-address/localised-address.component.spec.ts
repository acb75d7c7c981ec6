import { DebugElement } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { Customer } from '../../areas/customers/customer';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { AddressForm } from './address-form';
import { LocalisedAddressComponent } from './localised-address.component';

const COUNTRIES = {
  canada: 'Canada',
  newZealand: 'New Zealand',
  unitedKingdom: 'United Kingdom',
  unitedStates: 'United States',
};

describe('LocalisedAddressComponent', () => {
  const open = async (
    country: string,
    address: ServerRecord = {},
    states = ['QLD', 'Other'],
    countries = COUNTRIES,
  ) => {
    const config: Partial<ConfigService> = {
      getCountry: async () => country,
      getSupportedCountries: async () => countries,
      getStates: async () => states.map(id => ({ id, name: id })),
    };
    TestBed.configureTestingModule({ providers: [{ provide: ConfigService, useValue: config }] });
    const widget = TestBed.createComponent(LocalisedAddressComponent);
    widget.componentRef.setInput('customer', fromServer(Customer, { GivenName: 'Ann', Address: address }));
    const forms: AddressForm[] = [];
    widget.componentInstance.formChanges.subscribe(form => forms.push(form));
    widget.detectChanges();
    await widget.whenStable();
    widget.detectChanges();
    const box = (): DebugElement | null => widget.debugElement.query(By.css('ion-checkbox'));
    return {
      form: forms[0],
      forms,
      labels: () =>
        widget.debugElement
          .queryAll(By.css('ion-input, ion-select'))
          .map(({ componentInstance }) => componentInstance.label),
      box,
      text: () => widget.nativeElement.textContent,
      isTicked: () => box()!.componentInstance.checked,
      tick: () => {
        const checked = true;
        box()!.triggerEventHandler('ionChange', { target: { checked }, detail: { checked } });
        widget.detectChanges();
      },
      change: (values: Partial<AddressForm['value']>) => {
        forms[0].patchValue(values);
        widget.detectChanges();
      },
    };
  };

  it.each([
    ['Australia', ['Suburb', 'State', 'Postcode'], ['4000', ''], ['40 00', 'SW1A']],
    ['Canada', ['Suburb', 'State', 'Postcode'], ['4000'], ['K1A0B1']],
    ['New Zealand', ['Suburb', 'Postcode'], ['6011'], ['60-11']],
    ['United Kingdom', ['Town', 'County', 'Postcode'], ['SW1A1AA', 'sw1a1aa'], ['SW1A 1AA']],
    ['United States', ['City', 'State', 'Zip code'], ['90210'], ['90210-1234']],
  ])('asks for an address as %s writes it', async (country, fields, valid, invalid) => {
    const { form, labels } = await open(country);
    expect(labels()).toEqual(['Street address', ...fields, 'Country']);
    const { postcode } = form.controls;
    const isValid = (text: string) => (postcode.setValue(text), postcode.valid);
    expect([...valid, ...invalid].filter(isValid)).toEqual(valid);
  });

  it('asks for an address as Australia writes it if the tenant names no country', async () => {
    const { labels } = await open('', {}, [], { canada: '', newZealand: '', unitedKingdom: '', unitedStates: '' });
    expect(labels()).toContain('State');
  });

  it.each([
    ['Australia', { state: 'QLD' }],
    ['New Zealand', { state: '' }],
  ])("takes over the customer's address in %s until it is changed", async (country, expected) => {
    const { form, forms, isTicked, tick, change } = await open(country, {
      Address: '12 Wharf Street',
      City: 'Brisbane',
      State: 'QLD',
      PostalCode: null,
      Country: '',
    });
    tick();
    expect(form.value).toEqual({
      streetAddress: '12 Wharf Street',
      suburb: 'Brisbane',
      otherState: '',
      postcode: '',
      country: '',
      ...expected,
    });
    expect(isTicked()).toBe(true);
    expect(forms.length).toBeGreaterThan(1);
    change({ suburb: 'Milton' });
    expect(isTicked()).toBe(false);
  });

  it('says at once what is wrong with a postcode that was taken over from the customer', async () => {
    const { tick, text } = await open('Australia', { Address: '12 Wharf Street', PostalCode: '40 00' });
    tick();
    expect(text()).toContain('Postcode must consist of numbers only');
  });

  it('offers no address of a customer without one', async () => {
    expect((await open('Australia', { Country: 'Australia' })).box()).toBeNull();
  });

  it.each([
    ['is listed', ['QLD', 'Other'], 'Other'],
    ['is not', ['QLD'], ''],
  ])('lets another state be typed where "Other" %s', async (_, states, other) => {
    const { form, labels, change } = await open('Australia', {}, states);
    change({ state: other, otherState: 'Norfolk Island' });
    expect(labels()).toContain('Other state');
    change({ state: 'QLD' });
    expect(labels()).not.toContain('Other state');
    expect(form.value.otherState).toBe('Norfolk Island');
  });
});
