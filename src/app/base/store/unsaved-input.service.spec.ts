import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { UnsavedInputService } from './unsaved-input.service';

describe.each([
  ['a phone', withSqlite],
  ['a browser', withKeyValueStorage],
])('UnsavedInputService on %s', (_, withStore) => {
  let unsaved: UnsavedInputService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [withStore()] });
    unsaved = TestBed.inject(UnsavedInputService);
  });

  it('finds what was kept last, for its own record only, until it is forgotten', async () => {
    const readings = { voltage: '230' };
    const kept = unsaved.keep('asset-test 1', readings);
    readings.voltage = '';
    await kept;
    expect(await unsaved.find('asset-test 1')).toEqual({ voltage: '230' });
    expect(await unsaved.find('asset-test 2')).toBeUndefined();
    await unsaved.keep('asset-test 1', { voltage: '231' });
    expect(await unsaved.find('asset-test 1')).toEqual({ voltage: '231' });
    await unsaved.forget('asset-test 1');
    expect(await unsaved.find('asset-test 1')).toBeUndefined();
  });

  it('fills a form again until what was typed last is saved', async () => {
    const open = async (name = '') => {
      const form = new FormGroup({ name: new FormControl(name) });
      await unsaved.keepForm('customer', form);
      return form;
    };
    const form = await open();
    form.setValue({ name: 'Ann' });
    form.setValue({ name: 'Ann Lee' });
    const again = await open();
    expect([again.value, again.dirty]).toEqual([{ name: 'Ann Lee' }, true]);
    // The record was saved elsewhere meanwhile, so that the form begins with another name.
    expect((await open('Ann Leeds')).value).toEqual({ name: 'Ann Leeds' });

    form.setValue({ name: 'Ann Leeds' });
    await unsaved.forget('customer');
    expect((await open()).value).toEqual({ name: '' });
  });
});
