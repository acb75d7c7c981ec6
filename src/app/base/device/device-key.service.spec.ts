import { TestBed } from '@angular/core/testing';
import { SecureStoragePlugin } from 'capacitor-secure-storage-plugin';
import { onPhone } from '../../../testing/phone';
import { DeviceKeyService } from './device-key.service';

describe('the key of a phone', () => {
  const restart = () => TestBed.resetTestingModule().inject(DeviceKeyService);

  beforeEach(() => onPhone());
  afterEach(() => SecureStoragePlugin.clear());

  it('reads after a restart what it encrypted before', async () => {
    const before = restart();
    const encrypted = await Promise.all(['Zähler 7', 'Zähler 8'].map(text => before.encrypt(text)));
    const after = restart();
    expect(await Promise.all(encrypted.map(text => after.decrypt(text)))).toEqual(['Zähler 7', 'Zähler 8']);
  });

  it('gives nothing once the key is gone, and goes on with a new one', async () => {
    const old = await restart().encrypt('secret');
    await SecureStoragePlugin.clear();
    const service = restart();
    expect(await service.decrypt(old)).toBeUndefined();
    expect(await service.decrypt(await service.encrypt('new'))).toBe('new');
  });
});
