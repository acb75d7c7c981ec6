import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { ContractsPage } from './contracts.page';

it('lists the contracts in use first, each once, and gives the chosen one or none', () => {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ModalController, useValue: { dismiss } }] });
  const window = TestBed.createComponent(ContractsPage);
  const inputs = {
    customerContracts: [1, 2, 3, 4].map(id => ({ id, name: `Contract ${id}`, status: 0 })),
    projectAssets: [{ contractId: 4 }, { contractId: 2 }, { contractId: 9 }],
    contractID: 2,
    assetContractID: 0,
  };
  for (const [name, value] of Object.entries(inputs)) window.componentRef.setInput(name, value);
  window.detectChanges();
  const rows = [...(window.nativeElement as HTMLElement).querySelectorAll('ion-item')];
  const texts = rows.map(({ textContent }) => textContent!.trim());
  expect(texts).toEqual(['Not selected', 'Contract 2', 'Contract 4', 'Contract 1', 'Contract 3']);
  rows[0].click();
  rows[1].click();
  expect(dismiss.mock.calls).toEqual([[{ id: 0, name: '', status: 0 }], [{ id: 2, name: 'Contract 2', status: 0 }]]);
});
