import { TestBed } from '@angular/core/testing';
import { Field } from '../../../testing/field';
import { UserService } from '../../base/server/user.service';
import { AgendaTSAPIService } from './agenda-ts-api.service';

it('downloads a quote as Service edits it, with its images if the technician wants them', async () => {
  const field = new Field();
  field.start();
  await field.logIn();
  const api = TestBed.inject(AgendaTSAPIService);
  for (const downloadImages of [false, true]) {
    await TestBed.inject(UserService).update({ downloadImages });
    expect(await api.downloadQuote(0, 2001)).toMatchObject({ tarVEXId: 2001, isQuote: true });
    const query = { module: 'QS', appVersion: '1', ...(downloadImages && { loadAttachments: 'true' }) };
    expect(field.tenant.requests.at(-1)).toMatchObject({ path: '/api/mobile/v1.0/companies/0/quotes/2001', query });
  }
  expect(await api.downloadQuote(0, 9999)).toBeUndefined();
  field.expire(['access', 'refresh']);
  await expect(api.downloadQuote(0, 2001)).rejects.toBeDefined();
});
