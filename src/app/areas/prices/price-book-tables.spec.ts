import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { CompanySharing } from '../../base/server/config';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { CatalogueItem } from './catalogue-item';
import { CatalogueItemWithImagesService } from './catalogue-item-with-images.service';
import { CatalogueItemService } from './catalogue-item.service';
import { ItemWithImages } from './item-with-images';
import { PrebuildItem } from './prebuild-item';
import { PrebuildItemService } from './prebuild-item.service';
import { PricingTier } from './pricing-tier';
import { PricingTiersService } from './pricing-tiers.service';
import { TaxCode } from './tax-code';
import { TaxCodeService } from './tax-code.service';

const configure = (company: CompanySharing, country?: string) =>
  TestBed.inject(ConfigService).update({ settings: { company, incTax: true, country } });

describe.each([
  ['on a phone', withSqlite],
  ['in a browser', withKeyValueStorage],
])('a search %s', (_, withStore) => {
  it.each([
    ['BALL', [1]],
    ['bv-15 ball', [1]],
    ['cock', [1, 3]],
    ['% TIN', [2]],
    ['_', [3]],
    ['Über', [3]],
    ['[*]?', [2]],
    ['*', [2]],
    ["' OR 1 --", []],
  ])('for %o finds the text itself wherever it stands', async (text, ids) => {
    TestBed.configureTestingModule({ providers: [withStore()] });
    await configure({ isMultiCompany: true });
    const items = TestBed.inject(CatalogueItemService);
    const records = [
      { Id: 1, PartNo: 'BV-15', Name: 'Ball valve', SearchTerm: 'stopcock' },
      { Id: 2, Name: 'Solder, 60 % tin [*]?' },
      { Id: 3, Name: 'COCK_20, überwurf' },
      { Id: 4, Name: 'Ball cock 60 %', Archived: true },
      { Id: 5, Name: 'Ball cock 60 %', CompanyId: 2 },
    ];
    await items.store(records.map(record => fromServer(CatalogueItem, { CompanyId: 1, ...record })));
    expect((await items.search(text, 1)).map(({ tarVEXId }) => tarVEXId)).toEqual(ids);
  });
});

describe('the price book', () => {
  beforeEach(() => TestBed.configureTestingModule({ providers: [withSqlite()] }));

  it('gives an item its stored images unless it came with them', async () => {
    const withImage = (Id: number, Base64Content: string) => ({ Id, Attachments: { Default: { Base64Content } } });
    await TestBed.inject(CatalogueItemWithImagesService).store(fromServer(ItemWithImages, withImage(1, 'stored')));
    const imageOf = async (id: number, content: string) => {
      const item = fromServer(CatalogueItem, withImage(id, content));
      await TestBed.inject(CatalogueItemService).setImage(item);
      return item.attachments.default.base64Content;
    };
    expect([await imageOf(1, ''), await imageOf(1, 'own'), await imageOf(2, '')]).toEqual(['stored', 'own', '']);
  });

  it.each([
    ['of the company', { isMultiCompany: true, sharedDefaults: false }, 1, 12],
    ['of none if the company has no default', { isMultiCompany: true, sharedDefaults: false }, 3, 0],
    ['of all companies', { isMultiCompany: true, sharedDefaults: true }, 1, 10],
  ])('has the default service fee %s', async (_, company, companyId, fee) => {
    await configure(company);
    const prebuilds = TestBed.inject(PrebuildItemService);
    const records = [
      { CompanyId: 1, DefaultServiceFee: 99 },
      { CompanyId: 1, DefaultServiceFee: 0, IsServiceFee: true },
      { CompanyId: 0, DefaultServiceFee: 10, IsServiceFee: true },
      { CompanyId: 1, DefaultServiceFee: 12, IsServiceFee: true },
      { CompanyId: 3, DefaultServiceFee: 0, IsServiceFee: true },
    ];
    await prebuilds.store(records.map(record => fromServer(PrebuildItem, record)));
    expect(await prebuilds.getDefaultServiceFee(companyId)).toBe(fee);
  });

  it('has the default pricing tiers of a company, or those of all companies if they share the catalogue', async () => {
    const tiers = TestBed.inject(PricingTiersService);
    const records = [
      { Id: 1, CompanyId: 1, IsDefault: true },
      { Id: 2, CompanyId: 2, IsDefault: true },
      { Id: 3, CompanyId: 1, IsDefault: false },
      { Id: 4, CompanyId: 1, IsDefault: true, IsArchived: true },
    ];
    await tiers.store(records.map(record => fromServer(PricingTier, record)));
    const find = async (companyId?: number) =>
      (await tiers.getDefaultPricingTiers(companyId)).map(({ tarVEXId }) => tarVEXId);
    await configure({ isMultiCompany: true, sharedCatalog: false });
    expect([await find(1), await find()]).toEqual([[1], [1, 2]]);
    // The setting may differ after another login.
    await configure({ isMultiCompany: true, sharedCatalog: true });
    expect(await find(1)).toEqual([1, 2]);
  });

  it('knows the tax codes in force, and the choice to leave them to the defaults', async () => {
    const codes = TestBed.inject(TaxCodeService);
    const records = [
      { Id: 1, Archived: true, IsPartIncomeDefault: true, IsLaborIncomeDefault: true },
      { Id: 2, IsPartIncomeDefault: true },
      { Id: 3, IsLaborIncomeDefault: true },
    ];
    await codes.store(records.map(record => fromServer(TaxCode, record)));
    expect(await codes.getDefaultPartTaxCode()).toMatchObject({ tarVEXId: 2 });
    expect(await codes.getDefaultLabourTaxCode()).toMatchObject({ tarVEXId: 3 });
    expect(await codes.getPartTaxCodeById(3)).toMatchObject({ tarVEXId: 3 });
    expect(await codes.getPartTaxCodeById(1)).toBeUndefined();
    expect(await codes.getLabourTaxCodeById(0)).toMatchObject({ tarVEXId: -1, name: 'Use labour tax code' });
    expect(await codes.getPartTaxCodeById(-1)).toMatchObject({ tarVEXId: -1, name: 'Use default tax codes' });
    await configure({ isMultiCompany: false }, 'United States');
    expect(await codes.getPartTaxCodeById(0)).toMatchObject({ name: 'User part tax code' });
  });
});
