import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { fromServer } from '../../base/store/from-server';
import { TaxCode } from '../prices/tax-code';
import { TaxCodeService } from '../prices/tax-code.service';
import { ProjectTaxesService } from './project-taxes.service';
import { SalesProject } from './sales-project';

it.each([
  ['the sum of its lines', false, 100],
  ['the amount that the office has reduced it to', true, 90],
])('a job whose tax is taken off costs %s', async (_, IsDiscountFeeApplied, TaxExc) => {
  TestBed.configureTestingModule({ providers: withSqlite() });
  await TestBed.inject(TaxCodeService).store([
    fromServer(TaxCode, { Id: 1, Rate: 10 }),
    fromServer(TaxCode, { Id: 2, Rate: 0 }),
  ]);
  const OneOffs = [{ Id: 1, Qty: 1, IsMaterial: true, SellPrice: 100, SellPriceInc: 110, SalesTaxCode: 1 }];
  const CostCenters = [{ Id: 12, OneOffs, Totals: { TaxExc, TaxInc: TaxExc * 1.1 } }];
  const job = fromServer(SalesProject, { Id: 7, IsDiscountFeeApplied, Sections: [{ Id: 2, CostCenters }] });
  await TestBed.inject(ProjectTaxesService).apply(Object.assign(job, { isQuote: false, itemTaxCodeTarVEXId: 2 }));
  expect(job.getProjectCostCenters()[0].totals).toMatchObject({ taxExc: TaxExc, taxInc: TaxExc });
});
