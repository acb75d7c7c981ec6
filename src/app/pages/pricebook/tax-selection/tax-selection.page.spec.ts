import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { textsOf } from '../../../../testing/texts-of';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { fromServer } from '../../../base/store/from-server';
import { TaxSelectionPage } from './tax-selection.page';

describe('the tax of a project', () => {
  const open = async (record: object, navParams: object) => {
    TestBed.configureTestingModule({ providers: [withSqlite()] });
    await TestBed.inject(TaxCodeService).store(
      [
        { Id: 1, Name: 'GST', Code: 'GST', Rate: 10, IsPartIncomeDefault: true },
        { Id: 2, Code: 'FRE', Rate: 0, Type: 'Combined' },
        { Id: 3, Name: 'Old', Code: 'OLD', Archived: true },
      ].map(code => fromServer(TaxCode, code)),
    );
    const CostCenters = [21, 22].map(Id => ({
      Id,
      ItemTaxCodeId: 5,
      LabourTaxCodeId: 6,
      Catalogs: [{ Id: 1, Qty: 2, SellPrice: 100, SellPriceInc: 100, SalesTaxCode: 5 }],
    }));
    const project = fromServer(SalesProject, { Id: 501, ItemTaxCodeId: 2, Sections: [{ CostCenters }], ...record });
    Object.assign(TestBed.inject(ProjectsService), { project, navParams });
    const fixture = TestBed.createComponent(TaxSelectionPage);
    fixture.autoDetectChanges();
    const list: HTMLElement = fixture.nativeElement.querySelector('tax-code-list');
    await vi.waitFor(() => expect(list.querySelectorAll('ion-radio')).toHaveLength(3));
    const choose = (text: string) =>
      [...list.querySelectorAll('ion-radio')].find(({ textContent }) => textContent.includes(text))!.click();
    return { choose, list, project };
  };

  const hears = (count: number) =>
    vi.waitFor(async () => {
      const messages = await TestBed.inject(ApiMessageDbService).get();
      expect(messages).toHaveLength(count);
      return messages.map(({ apiType, entityType }) => `${apiType} ${entityType}`);
    });

  type TaxKey = 'itemTaxCodeTarVEXId' | 'labourTaxCodeTarVEXId';
  const codesOf = ({ itemTaxCodeTarVEXId: item, labourTaxCodeTarVEXId: labour }: Pick<SalesProject, TaxKey>) => [
    item,
    labour,
  ];

  it.each([
    ['both outside the US', { isLabourTax: false, isUSBuild: false }, 'GST', [1, 1], 220],
    ['that of materials in the US', { isLabourTax: false, isUSBuild: true }, 'GST', [1, 0], 220],
    ['that of labour in the US', { isLabourTax: true, isUSBuild: true }, 'GST', [2, 1], 200],
  ])('changes %s, in every cost centre', async (_, navParams, text, codes, total) => {
    const { choose, project } = await open({}, navParams);
    choose(text);
    expect(await hears(3)).toEqual(['patch cost-center', 'patch cost-center', 'patch project']);
    expect(codesOf(project)).toEqual(codes);
    const costCenters = project.getProjectCostCenters();
    expect(costCenters.map(codesOf)).toEqual([codes, codes]);
    expect(costCenters[1].totals.taxInc).toBe(total);
  });

  it('a new project is sent as a whole, less what its membership saves, and the same choice changes nothing', async () => {
    const membership = { MembershipId: 4, MembershipDiscount: 10, IsMembershipApplied: true };
    const { choose, project } = await open({ Id: 0, ...membership }, { isLabourTax: false, isUSBuild: false });
    choose('FRE');
    choose('GST');
    expect(await hears(1)).toEqual(['post project']);
    expect(project.getProjectCostCenters()[0].totals.taxInc).toBe(198);
  });

  it('labour and what was typed in go back to the defaults, too', async () => {
    const line = { Qty: 1, SellPrice: 100, SellPriceInc: 100, SalesTaxCode: 2 };
    const CostCenters = [{ Labors: [{ ...line, LaborTypeId: 41 }], OneOffs: [{ ...line, IsMaterial: true }, line] }];
    const { choose, project } = await open({ Sections: [{ CostCenters }] }, { isLabourTax: false, isUSBuild: false });
    await TestBed.inject(LabourRatesService).store(fromServer(LabourRate, { Id: 41, TaxCodeId: 1 }));
    choose('Use default tax codes');
    await hears(2);
    const [{ labors, oneOffs, totals }] = project.getProjectCostCenters();
    expect([...labors, ...oneOffs].map(({ salesTaxCodeId }) => salesTaxCodeId)).toEqual([1, 1, 1]);
    expect(totals.taxInc).toBe(330);
  });

  it('the defaults come first, and a heading sorts', async () => {
    const { list } = await open({ ItemTaxCodeId: 0 }, { isLabourTax: false, isUSBuild: true });
    const rows = () => [...list.querySelectorAll('ion-radio')].map(row => textsOf(row).join(' '));
    expect(rows()).toEqual(['Use default tax codes Single', 'FRE 0% Combined', 'GST 10% Single']);
    const sortBy = (heading: string) =>
      [...list.querySelectorAll('button')].find(({ textContent }) => textContent.includes(heading))!.click();
    sortBy('Tax name');
    await vi.waitFor(() => expect(rows()[0]).toBe('GST 10% Single'));
    sortBy('Type');
    await vi.waitFor(() => expect(rows()[2]).toBe('FRE 0% Combined'));
  });
});
