import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { LabourRate } from './labour-rate';
import { LabourRatesService } from './labour-rates.service';

it('offers of a customer’s labour rates those that still serve the company', async () => {
  TestBed.configureTestingModule({ providers: withSqlite() });
  const config = TestBed.inject(ConfigService);
  const rates = [
    { tarVEXId: 1, companyId: 5, isRemoved: false },
    { tarVEXId: 2, companyId: 6, isRemoved: false },
    { tarVEXId: 3, companyId: 5, isRemoved: true },
  ].map(rate => new LabourRate(rate));
  const offered = async (sharedDefaults: boolean) => {
    await config.update({ settings: { company: { isMultiCompany: true, sharedDefaults }, incTax: true } });
    const items = [4, 3, 2, 1].map(tarVEXId => ({ tarVEXId }));
    const left = await TestBed.inject(LabourRatesService).filterArchivedLabourRates(items, rates, 5);
    return left.map(({ tarVEXId }) => tarVEXId);
  };
  expect(await offered(false)).toEqual([1]);
  expect(await offered(true)).toEqual([2, 1]);
});
