import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { CustomerChoiceService } from '../../../areas/sales/customer-choice.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { fromServer } from '../../../base/store/from-server';
import { NextStepsService } from '../../../components/next-steps/next-steps.service';
import { UnsentSaleService } from './unsent-sale.service';

it.each([
  ['a quote whose options were only chosen', true, 1, true],
  ['a quote with a new quantity, too', true, 2, false],
  ['a job whose options were chosen, because the others are deleted', false, 1, false],
])('Service and the draft of %s', async (_, isQuote, qty, canContinue) => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({ providers: withSqlite() });
  const ask = vi.spyOn(TestBed.inject(NextStepsService), 'ask').mockResolvedValue('Cancel');
  const options = [
    { Id: 11, Name: 'Kitchen', Type: 'Optional', OneOffs: [{ Id: 1, Qty: 1 }] },
    { Id: 12, Name: 'Bathroom', Type: 'Primary', OneOffs: [{ Id: 2, Qty: 1 }] },
  ];
  const sale = fromServer(SalesProject, { Id: 7, Sections: [{ Id: 2, CostCenters: options }] });
  Object.assign(sale, { isQuote }).setSelectedCostCenters();
  await TestBed.inject(ProjectsService).store(sale);
  const [kitchen, bathroom] = sale.getProjectCostCenters();
  kitchen.oneOffs[0].setQty(qty);
  await TestBed.inject(CustomerChoiceService).selectCostCenter(sale, kitchen, true);
  await TestBed.inject(CustomerChoiceService).selectCostCenter(sale, bathroom, false);
  expect(sale.draft).toBe(true);

  const card = Object.assign(new ProjectTS(), { isQuote, tarVEXId: 7 });
  expect(await TestBed.inject(UnsentSaleService).canContinue(card)).toBe(canContinue);
  expect(ask).toHaveBeenCalledTimes(canContinue ? 0 : 1);
});
