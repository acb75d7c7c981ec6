import { AuditFillingService } from './audit-filling.service';
import { AuditFlow } from './audit-flow';
import { PROCEED_FAIL, PROCEED_GOTO, PROCEED_PASS } from './audit-question-option';
import { AuditQuestion, ChosenAudit, OfferedOption } from './to-do-audit';

const [TEXT, SINGLE, SEVERAL, FOLDER] = [0, 1, 2, 3];

const option = (proceedAction = 0, more: Partial<OfferedOption> = {}): OfferedOption => ({
  value: 'Yes',
  message: '',
  message2: '',
  proceedAction,
  goTo: null,
  ...more,
});

const question = (id: number, responseType = SINGLE, more: Partial<AuditQuestion> = {}) =>
  ({
    id,
    responseType,
    mandatory: 1,
    answer: null,
    options: responseType === FOLDER ? [] : [option()],
    subFolders: [],
    optionalSubFolder: [],
    ...more,
  }) as Partial<AuditQuestion> as AuditQuestion;

let stored: number[];

/** A run of audits with these questions. */
function start(...audits: AuditQuestion[][]): AuditFlow {
  stored = [];
  const run = { saveAuditResult: () => {}, storeResult: ({ id }: AuditQuestion) => stored.push(id) };
  const chosen = audits.map(
    (questions, id) => ({ id, questions, result: null }) as Partial<ChosenAudit> as ChosenAudit,
  );
  return new AuditFlow(run as Partial<AuditFillingService> as AuditFillingService, chosen);
}

/** Takes the first option of the question that shows. */
const answer = (flow: AuditFlow) => flow.answerQuestion(flow.question!, flow.question!.options[0]);
const results = ({ audits }: AuditFlow) => audits.map(({ result }) => result);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each<[string, AuditQuestion, number | undefined]>([
  ['the question that it names', question(1, SINGLE, { options: [option(PROCEED_GOTO, { goTo: 4 })] }), 4],
  ['the first in a folder', question(1, SINGLE, { options: [option(PROCEED_GOTO, { goTo: 90 })] }), 3],
  ['the next if there is nothing else', question(1, SINGLE, { options: [option(PROCEED_GOTO, { goTo: 99 })] }), 2],
  ['the next without an address', question(1, SINGLE, { options: [option(PROCEED_GOTO)] }), 2],
  ['the end', question(1, SINGLE, { options: [option(PROCEED_PASS)] }), undefined],
])('an answer leads to %s', (_, first, expected) => {
  const flow = start([first, question(2), question(3, SINGLE, { subFolders: [90] }), question(4)]);
  answer(flow);
  expect(flow.question?.id).toBe(expected);
});

it('an answer that leads nowhere ends the audit at its last question', () => {
  const flow = start([question(1, TEXT, { answer: 'Ladder', options: [option(PROCEED_GOTO, { goTo: 99 })] })]);
  flow.nextQuestion();
  expect(flow.auditCompleteAll).toBe(true);
});

it('Back shows what was left last, and then goes up the list', () => {
  const [first, ...others] = [1, 2, 3, 4, 5].map(id => question(id));
  const jump = question(3, SINGLE, { options: [option(PROCEED_GOTO, { goTo: 5 })] });
  const flow = start([first, others[0], jump, ...others.slice(2)]);
  for (let answers = 0; answers < 3; answers++) answer(flow);
  const shown = [flow.question!.id];
  for (let steps = 0; steps < 2; steps++) {
    flow.lastQuestion();
    shown.push(flow.question!.id);
  }
  expect(shown).toEqual([5, 3, 2]);
});

it('an answer with a message stays until the technician has read it', () => {
  const several = question(2, SEVERAL, { options: [option(), option(0, { message2: 'Wear gloves' })] });
  const flow = start([question(1, SINGLE, { options: [option(0, { message: 'Asbestos' })] }), several, question(3)]);
  expect(flow.canGoOn).toBe(false);
  answer(flow);
  expect(flow.question!.id).toBe(1);
  flow.nextQuestion();

  expect(flow.canGoOn).toBe(false);
  several.options[1].checked = true;
  flow.nextQuestion();
  expect([flow.question!.id, several.answer]).toEqual([2, ['1']]);
  flow.nextQuestion();
  expect([flow.question!.id, stored]).toEqual([3, [1, 2]]);
});

it('a second tap on an answer does not answer the next question', () => {
  const first = question(1);
  const flow = start([first, question(2), question(3)]);
  for (let taps = 0; taps < 2; taps++) flow.answerQuestion(first, first.options[0]);
  expect([flow.question!.id, flow.question!.answer, stored]).toEqual([2, null, [1]]);
});

it('a group is skipped with all that is in it', () => {
  const inside = { subFolders: [1] };
  const flow = start([question(1, FOLDER), question(2, TEXT, inside), question(3, SINGLE, inside), question(4)]);
  flow.nextQuestion(true);
  expect([flow.question!.id, stored]).toEqual([4, []]);

  const last = start([question(9), question(1, FOLDER), question(2, TEXT, inside)]);
  answer(last);
  last.nextQuestion(true);
  expect(last.auditCompleteAll).toBe(true);
  last.lastQuestion();
  expect(last.question!.id).toBe(1);
});

it('a failing answer fails all audits, until it is changed', () => {
  const fails = question(2, SINGLE, { options: [option(PROCEED_FAIL), option()] });
  const flow = start([question(1)], [fails, question(3)], [question(4)]);
  answer(flow);
  vi.runAllTimers();
  answer(flow);
  expect([results(flow), flow.groupAuditStatus, flow.allowBackFromSign]).toEqual([['fail', 'fail', 'fail'], 21, false]);

  flow.lastQuestion();
  flow.undo();
  expect([results(flow), flow.groupAuditStatus, fails.answer]).toEqual([[null, null, null], 20, null]);
});

it('a failing answer still counts after another answer was changed', () => {
  const fails = question(2, SINGLE, { options: [option(PROCEED_FAIL, { message: 'Stop' })] });
  const flow = start([question(1), fails, question(3)]);
  answer(flow);
  answer(flow);
  flow.nextQuestion();
  for (let steps = 0; steps < 2; steps++) flow.lastQuestion();
  flow.undo();
  answer(flow);
  flow.nextQuestion();
  expect([flow.auditCompleteAll, flow.verdict]).toEqual([true, 'fail']);
});

describe('between two audits', () => {
  it('the next one follows by itself, once', () => {
    const flow = start([question(1)], [question(2)]);
    answer(flow);
    expect([flow.auditComplete, flow.canGoOn, flow.question!.id]).toEqual([true, false, 1]);
    flow.nextQuestion();
    vi.runAllTimers();
    expect([flow.auditComplete, flow.question!.id, stored]).toEqual([false, 2, [1]]);
  });

  it.each<[string, (flow: AuditFlow) => void]>([
    ['goes back', flow => flow.lastQuestion()],
    ['changes the answer', flow => flow.undo()],
    ['leaves', flow => flow.pause()],
  ])('the question stays if the technician %s', (_, act) => {
    const flow = start([question(0), question(1)], [question(2)]);
    answer(flow);
    answer(flow);
    act(flow);
    vi.runAllTimers();
    expect([flow.auditComplete, flow.question!.id]).toEqual([false, 1]);
  });
});
