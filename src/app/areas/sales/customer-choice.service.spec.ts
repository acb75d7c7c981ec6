import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Membership } from '../customers/membership';
import { CustomerChoiceService } from './customer-choice.service';
import { knownOf, recordsOf } from './known-sale';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

const oneOff = (SellPrice: number) => ({ Id: SellPrice, Qty: 1, SellPrice, SellPriceInc: SellPrice * 1.1 });
const [gold, silver] = [
  fromServer(Membership, { Id: 3, Name: 'Gold', Discount: 10, SellPrice: 90, SellPriceInc: 99, SalesTaxCodeId: 1 }),
  fromServer(Membership, { Id: 4, Name: 'Silver', Discount: 5, SellPrice: 50, SellPriceInc: 55, SalesTaxCodeId: 1 }),
];

let choice: CustomerChoiceService;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({ providers: withSqlite() });
  choice = TestBed.inject(CustomerChoiceService);
});

async function open(isQuote: boolean, Id = 7): Promise<SalesProject> {
  const project = fromServer(SalesProject, {
    Id,
    Sections: [
      { Id: 1, IsVariation: true, CostCenters: [] },
      {
        Id: 2,
        CostCenters: [
          { Id: Id && 11, Name: 'Kitchen', Type: 'Optional', OneOffs: [oneOff(500)] },
          { Id: Id && 12, Name: 'Bathroom', Type: 'Primary', OneOffs: [oneOff(1000)] },
        ],
      },
    ],
  });
  project.setIsQuote(isQuote);
  project.setSelectedCostCenters();
  await TestBed.inject(ProjectsService).store(project);
  return project;
}

/** The queued messages: the method, the address without its query, and the body. */
async function waiting(): Promise<[string, string, ServerRecord?][]> {
  const messages = await TestBed.inject(ApiMessageDbService).get();
  return messages.map(({ apiType, url, body }) => {
    const path = url.split('?')[0].replace(/\/$/, '');
    return apiType === 'delete' ? ['delete', path] : [apiType, path, body as ServerRecord];
  });
}
const total = (project: SalesProject) => {
  const { totalInc, totalSavingsInc } = project.getProjectTotals(true);
  return [totalInc.toFixed(2), totalSavingsInc.toFixed(2)];
};

it('sells a membership to the cent', async () => {
  const project = await open(true);
  const [kitchen] = project.getProjectCostCenters();
  expect(total(project)).toEqual(['1100.00', '0.00']);
  await choice.addMembershipCostCenter(project, gold, 12);
  expect(total(project)).toEqual(['1089.00', '110.00']);
  await choice.selectCostCenter(project, kitchen, true);
  expect(total(project)).toEqual(['1584.00', '165.00']);
  expect(await waiting()).toMatchObject([
    [
      'post',
      '/quotes/7/sections/2/costCenters',
      { CostCenter: 12, Name: 'Membership', Type: 'Primary', Memberships: { MembershipId: 3, SalesTaxCodeId: 1 } },
    ],
    ['patch', '/quotes/7', { MembershipId: 3 }],
    ['patch', '/quotes/7/sections/2/costCenters/11', { Type: 'Primary' }],
  ]);
  const [stored] = await TestBed.inject(ProjectsService).get();
  expect([total(stored), stored.draft]).toEqual([['1584.00', '165.00'], true]);
});

it('sells one membership at most', async () => {
  const project = await open(true);
  await choice.addMembershipCostCenter(project, gold, 12);
  const [sent] = project.getProjectCostCenters(null, true);
  Object.assign(sent, { tarVEXId: 13, sectionID: 2 });
  // The server has received everything.
  project.known = knownOf(recordsOf(project));
  await TestBed.inject(ApiMessageDbService).delete();

  await choice.addMembershipCostCenter(project, silver, 12);
  expect(total(project)).toEqual(['1100.00', '55.00']);
  expect(await waiting()).toMatchObject([
    ['delete', '/quotes/7/sections/2/costCenters/13'],
    ['post', '/quotes/7/sections/2/costCenters', { Memberships: { MembershipId: 4 } }],
    ['patch', '/quotes/7', { MembershipId: 4 }],
  ]);

  await choice.useOwnMembership(project, gold, false);
  expect(total(project)).toEqual(['1100.00', '0.00']);
  expect(project.projectMembership).toEqual({ tarVEXId: 3, discount: 10, isMembershipApplied: false });
  expect(await waiting()).toMatchObject([
    ['delete', '/quotes/7/sections/2/costCenters/13'],
    ['patch', '/quotes/7', { MembershipId: -1 }],
  ]);
});

it.each<[string, boolean, number, object[]]>([
  ['a quote goes on offering', true, 7, [['patch', '/quotes/7/sections/2/costCenters/12', { Type: 'Optional' }]]],
  ['a job loses', false, 7, [['delete', '/jobs/7/sections/2/costCenters/12']]],
  ['a new job lacks', false, 0, [['post', '/jobs', { Sections: [{}, { CostCenters: [{ Name: 'Kitchen' }] }] }]]],
])('%s what the customer leaves', async (_, isQuote, id, messages) => {
  const project = await open(isQuote, id);
  await choice.selectCostCenter(project, project.getProjectCostCenters()[1], false);
  expect(await waiting()).toMatchObject(messages);
});
