import { TestBed } from '@angular/core/testing';
import { toSalesProject } from '../../../../dev/tenant/sales-project';
import { Fate, Field } from '../../../testing/field';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { fromServer } from '../../base/store/from-server';
import { CostCenter } from './cost-center';
import { ChangeChoice } from './project-changes.service';
import { ProjectSenderService } from './project-sender.service';
import { ProjectsService } from './project.service';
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
  await queue({ entityObj: sink });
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
const queue = (change: MessageConfiguration) =>
  TestBed.inject(ApiMessageService).createMessage({ projectObj: quote, ...change });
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
      await queue({ entityObj: sink });
    },
    ['Basin 1,2'],
  ],
  [
    'deleted',
    async () => {
      quote.deleteCostCenter(sink.id);
      await queue({ entityObj: sink, isDeleteMsg: true });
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

it('a line of a new option is changed where it stands', async () => {
  await send();
  const [, tap] = sink.oneOffs;
  tap.setQty(7);
  await queue({ entityObj: tap, costCenterObj: sink });
  await send();
  expect(sinksOnServer()[0].oneOffs.map(({ qty }) => qty)).toEqual([1, 7, 3]);
});

it.each<[string, ChangeChoice, string, number]>([
  ['holds back no other', {}, 'Ring first', 2],
  ['keeps what follows on this device where that is asked for', { untilFailure: true }, '', 3],
])('a change that is refused is told of, and %s', async (_, given, notes, left) => {
  choice = given;
  await queue({ entityObj: quote.getProjectCostCenters()[0] });
  await queue({ entityObj: Object.assign(quote, { notes: 'Ring first' }) });
  await expect(send(216, 215)).rejects.toMatchObject({ errorCode: 216 });
  expect(onServer().notes).toBe(notes);
  expect(await waiting()).toBe(left);
  await send();
  expect(sinksOnServer()).toHaveLength(1);
  expect(onServer().notes).toBe('Ring first');
});

it('an option that the office has deleted meanwhile is named', async () => {
  await send();
  await queue({ entityObj: sink.oneOffs[0], costCenterObj: sink });
  const failure: unknown = await send(210).catch(error => error);
  expect(TestBed.inject(ApiMessageErrorService).getReason(failure)).toBe(
    'Sink: Cost centre for this quote not found or does not exist in tarVEX.',
  );
});
