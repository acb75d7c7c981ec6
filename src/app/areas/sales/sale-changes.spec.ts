import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { fromServer } from '../../base/store/from-server';
import { CostCenter } from './cost-center';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { ProjectTaxesService } from './project-taxes.service';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

let projects: ProjectsService;
let sale: SalesProject;
let sink: CostCenter;
let tap: CostCenter;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({ providers: withSqlite() });
  projects = TestBed.inject(ProjectsService);
});

async function open(isQuote: boolean): Promise<void> {
  const line = (Id: number) => ({ Id, Qty: 1, Description: 'Fitting', SellPrice: 10, SalesTaxCode: 1 });
  sale = fromServer(SalesProject, {
    Id: 7,
    Description: 'Two basins',
    Sections: [
      {
        Id: 2,
        CostCenters: [
          { Id: 11, Name: 'Sink', Type: 'Primary', OneOffs: [line(1), line(2)] },
          { Id: 12, Name: 'Tap', Type: 'Optional', OneOffs: [line(3)] },
        ],
      },
    ],
  });
  Object.assign(sale, { isQuote, draft: false }).setSelectedCostCenters();
  await projects.store(sale);
  [sink, tap] = sale.getProjectCostCenters();
}

const take = (option: CostCenter, isSelected: boolean) => {
  option.isSelected = isSelected;
  if (sale.isQuote) option.type = isSelected ? 'Primary' : 'Optional';
};
const newOption = (isSelected: boolean) =>
  Object.assign(fromServer(CostCenter, { Name: 'Bath', Type: 'Optional', OneOffs: [{}] }), { isSelected });

const waiting = async () =>
  (await TestBed.inject(ApiMessageDbService).get()).map(({ apiType, url }) => {
    const path = url.split('?')[0].replace('/sections/2/costCenters', '');
    return `${apiType} ${path.replace(/^.(quotes|jobs).7/, '') || 'sale'}`;
  });

it.each<[string, 'quote' | 'job', (() => unknown)[], string[]]>([
  ['nothing of what was only looked at', 'quote', [() => undefined], []],
  [
    'nothing of a membership that is only noted',
    'quote',
    [() => (sale.projectMembership = { tarVEXId: 3, discount: 10, isMembershipApplied: false })],
    [],
  ],
  ['nothing of a mind changed back', 'quote', [() => take(tap, true), () => take(tap, false)], []],
  ['what the customer takes of a quote', 'quote', [() => take(tap, true)], ['patch /12']],
  ['what he leaves of a job', 'job', [() => take(tap, false)], ['delete /12']],
  [
    'that he leaves it, whatever is done to it then',
    'job',
    [() => take(tap, false), () => (tap.name = 'Mixer'), () => tap.oneOffs[0].setQty(5)],
    ['delete /12'],
  ],
  [
    'what was changed of it once he takes it after all',
    'job',
    [() => tap.oneOffs[0].setQty(5), () => take(tap, false), () => take(tap, true)],
    ['patch /12/oneOffs/3'],
  ],
  [
    'nothing of a new option of a job that nobody takes',
    'job',
    [() => sale.sections[0].addCostCenter(newOption(false))],
    [],
  ],
  [
    'a new option with its lines',
    'job',
    [() => sale.sections[0].addCostCenter(newOption(true)), () => (sale.notes = 'Ring first')],
    ['post /', 'patch sale'],
  ],
  [
    'single lines',
    'quote',
    [
      () => sink.oneOffs[1].setQty(2),
      () => sink.oneOffs.shift(),
      () => sink.oneOffs.push(new CostCenterOneOffItem()),
      () => sale.deleteCostCenter(tap.id),
    ],
    ['patch /11/oneOffs/2', 'delete /11/oneOffs/1', 'post /11/oneOffs/', 'delete /12'],
  ],
])('the server hears %s', async (_, kind, changes, messages) => {
  await open(kind === 'quote');
  for (const change of changes) {
    change();
    await projects.updateProject(sale);
  }
  expect(await waiting()).toEqual(messages);
  const isUnsentOption = sale.getProjectCostCenters().some(({ tarVEXId }) => !tarVEXId);
  expect((await projects.getById(sale.id))?.draft).toBe(messages.length > 0 || isUnsentOption);
});

it('another tax brings back no option that the customer has declined', async () => {
  await open(false);
  sale.sections[0].addCostCenter(newOption(false));
  take(tap, false);
  await projects.updateProject(sale);
  await TestBed.inject(ProjectTaxesService).apply(Object.assign(sale, { labourTaxCodeTarVEXId: 5 }));
  expect((await waiting()).sort()).toEqual([
    'delete /12',
    'patch /11',
    'patch /11/oneOffs/1',
    'patch /11/oneOffs/2',
    'patch sale',
  ]);
});

it('what an older version has queued still goes out, with what follows', async () => {
  await open(true);
  const messages = TestBed.inject(ApiMessageService);
  // The older version stored the changed sale, but not what the server had.
  Object.assign(sale, { known: undefined, draft: true, notes: 'Ring first' });
  sale.deleteCostCenter(tap.id);
  sink.oneOffs[0].setQty(5);
  await projects.store(sale);
  const place = { projectObj: sale, costCenterObj: sink };
  await messages.createMessage([
    { entityObj: tap, projectObj: sale, isDeleteMsg: true },
    { entityObj: sale },
    { ...place, entityObj: sink.oneOffs[0] },
  ]);
  const queued = ['delete /12', 'patch sale', 'patch /11/oneOffs/1'];
  expect(await waiting()).toEqual(queued);

  const stored = (await projects.getById(sale.id))!;
  stored.getProjectCostCenters()[0].name = 'Basin';
  await projects.updateProject(stored);
  expect(await waiting()).toEqual([...queued, 'patch /11']);
  // The server may have had empty notes before the queued change, so they are still sent.
  stored.notes = '';
  await projects.updateProject(stored);
  expect((await waiting()).sort()).toEqual([...queued, 'patch /11'].sort());
});
