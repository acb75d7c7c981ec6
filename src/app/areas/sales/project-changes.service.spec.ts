import { TestBed } from '@angular/core/testing';
import { toSalesProject } from '../../../../dev/tenant/sales-project';
import { Fate, Field } from '../../../testing/field';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenter } from './cost-center';
import { ChangeChoice } from './project-changes.service';
import { ProjectSenderService } from './project-sender.service';
import { ProjectsService } from './project.service';
import { linesOf } from './sale-lines';
import { SalesProject } from './sales-project';

const QUOTE = 2001;

let choice: ChangeChoice;
let field: Field;
let quote: SalesProject;
let sink: CostCenter;

beforeEach(async () => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
  choice = {};
  field = new Field();
  field.start();
  await field.logIn();
  quote = Object.assign(onServer(), { isQuote: true });
  await TestBed.inject(ProjectsService).store(quote);
  sink = fromServer(CostCenter, {
    SetupCostCenterId: 101,
    Name: 'Sink',
    Type: 'Primary',
    OneOffs: ['Tap', 'Tap', 'Hose'].map((Description, at) => ({ Description, Qty: at + 1, SellPrice: 10 })),
  });
  quote.sections[0].addCostCenter(sink);
  await store();
});

function onServer(): SalesProject {
  const { state } = field.tenant;
  return fromServer(
    SalesProject,
    toSalesProject(
      state,
      state.quotes.find(({ Id }) => Id === QUOTE)!,
      false,
    ),
  );
}
const sinksOnServer = () =>
  onServer()
    .getProjectCostCenters()
    .filter(({ name }) => /Sink|Basin/.test(name));
const store = () => TestBed.inject(ProjectsService).updateProject(quote);
const send = (...fates: Fate[]) => {
  field.fates = fates;
  return TestBed.inject(ProjectSenderService).sendProjectMessages(quote, choice);
};
const waiting = () => TestBed.inject(ApiMessageDbService).getCount();

it.each<[string, () => Promise<unknown>, string[]]>([
  ['left as it was', async () => undefined, ['Sink 1,2,3']],
  [
    'changed',
    async () => {
      Object.assign(sink, { name: 'Basin' }).oneOffs.pop();
      await store();
    },
    ['Basin 1,2'],
  ],
  [
    'deleted',
    async () => {
      quote.deleteCostCenter(sink.id);
      await store();
    },
    [],
  ],
])('an option whose answer got lost and that was then %s is sold once', async (_, change, expected) => {
  await expect(send('answer lost')).rejects.toMatchObject({ status: 0 });
  await change();
  await send();
  const sold = sinksOnServer().map(({ name, oneOffs }) => `${name} ${oneOffs.map(({ qty }) => qty).join()}`);
  expect(sold).toEqual(expected);
  expect(await waiting()).toBe(0);
});

it('a changed line of a new option keeps its place among the others', async () => {
  await send();
  const [, tap] = sink.oneOffs;
  tap.setQty(7);
  await store();
  await send();
  expect(sinksOnServer()[0].oneOffs.map(({ qty }) => qty)).toEqual([1, 7, 3]);
});

it.each<[string, ChangeChoice, string, number]>([
  ['holds back no other', {}, 'Ring first', 2],
  ['keeps what follows on this device if that is asked for', { untilFailure: true }, '', 3],
])('a change that is refused is told of, and %s', async (_, given, notes, left) => {
  choice = given;
  quote.getProjectCostCenters()[0].name = 'Heat pump';
  quote.notes = 'Ring first';
  await store();
  await expect(send(216, 215)).rejects.toMatchObject({ errorCode: 216 });
  expect(onServer().notes).toBe(notes);
  expect(await waiting()).toBe(left);
  await send();
  expect(sinksOnServer()).toHaveLength(1);
  expect(onServer().notes).toBe('Ring first');
});

it('an option that the office has deleted meanwhile is named', async () => {
  await send();
  sink.oneOffs[0].setQty(9);
  const failure: unknown = await send(210).catch(error => error);
  expect(TestBed.inject(ApiMessageErrorService).getReason(failure)).toBe(
    'Sink: Cost centre for this quote not found or does not exist in tarVEX.',
  );
});

it.each<[string, Fate[]]>([
  ['has arrived', []],
  ['may have arrived', ['answer lost']],
  ['got lost', ['lost']],
])('an option of a job whose deletion %s is there once, when the customer takes it after all', async (_, fates) => {
  await TestBed.inject(ApiMessageDbService).delete();
  const job = () =>
    toSalesProject(
      field.tenant.state,
      field.tenant.state.jobs.find(({ Id }) => Id === 1004)!,
      false,
    );
  quote = Object.assign(fromServer(SalesProject, job()), { isQuote: false });
  await TestBed.inject(ProjectsService).store(quote);
  const before = contentOf(fromServer(SalesProject, job()));
  const [option] = quote.getProjectCostCenters();
  option.isSelected = false;
  await store();
  await send(...fates).catch(() => undefined);
  option.isSelected = true;
  await store();
  await send();
  expect(contentOf(fromServer(SalesProject, job()))).toEqual(before);
  expect(await waiting()).toBe(0);
});

const contentOf = (project: SalesProject) =>
  project
    .getProjectCostCenters()
    .map(option => [option.name, ...linesOf(option).map(({ qty, sellPrice }) => `${qty} ${sellPrice}`)].join())
    .sort();

it('a change leaves alone what the office has written meanwhile', async () => {
  await send();
  const ofOffice = field.tenant.state.quotes.find(({ Id }) => Id === QUOTE)!;
  ofOffice['JobNotes'] = 'Gate code 4411';
  Object.values<ServerRecord>(ofOffice['Sections'])[0]['Departments'][sink.tarVEXId].DepartmentNotes = 'As agreed';
  Object.assign(quote, { description: 'New basin' });
  sink.name = 'Basin';
  await store();
  await send();
  expect(onServer()).toMatchObject({ description: 'New basin', notes: 'Gate code 4411' });
  expect(sinksOnServer()).toMatchObject([{ name: 'Basin', description: 'As agreed' }]);
});

it.each<Fate>(['lost', 'answer lost'])('a second change keeps the first one, whose request was %s', async fate => {
  await send();
  sink.oneOffs[2].setQty(7);
  await store();
  await send(fate).catch(() => undefined);
  sink.oneOffs[2].setSellPrice(25);
  await store();
  await send();
  expect(await waiting()).toBe(0);
  expect(sinksOnServer()[0].oneOffs[2]).toMatchObject({ qty: 7, sellPrice: 25 });
});
