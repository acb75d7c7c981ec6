import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { withServer } from '../../../../testing/server';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { CostCenter } from '../../../areas/sales/cost-center';
import { SalesProject } from '../../../areas/sales/sales-project';
import { fromServer } from '../../../base/store/from-server';
import { CostCentreSelectionService } from '../../../components/cost-centre-selection/cost-centre-selection.service';
import { AddCostcenterComponent } from './add-costcenter.component';

const setupCostCenters = ['Plumbing', 'Gas'].map((Name, at) => fromServer(SetupCostCenter, { Id: at + 1, Name }));

it.each<[string, { Name?: string }, string, string]>([
  ['that nobody named takes the name of another choice', { Name: 'Plumbing' }, 'Gas', 'Gas'],
  ['keeps the name that was typed', { Name: 'Kitchen' }, 'Kitchen', 'Kitchen'],
  ['without a name takes that of the choice in the end', { Name: 'Kitchen' }, '', 'Gas'],
])('a cost centre %s', async (_, record, typed, expected) => {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: ModalController, useValue: { dismiss } },
      { provide: CostCentreSelectionService, useValue: { selectSetupCostCentre: async () => 2 } },
    ],
  });
  const window = TestBed.createComponent(AddCostcenterComponent);
  const costCenter = fromServer(CostCenter, { SetupCostCenterId: 1, ...record });
  for (const [name, value] of Object.entries({ project: new SalesProject(), costCenter, setupCostCenters }))
    window.componentRef.setInput(name, value);
  window.autoDetectChanges();
  const buttons = () => [...(window.nativeElement as HTMLElement).querySelectorAll('ion-button')];
  const press = (text: string) =>
    buttons()
      .find(({ textContent }) => textContent!.trim() === text)!
      .click();
  press('Change');
  await window.whenStable();
  if (!typed) window.componentInstance['form'].patchValue({ heading: typed });
  press('DONE');
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(undefined);
  expect(costCenter).toMatchObject({ setupCostCenterTarVEXId: 2, name: expected });
});
