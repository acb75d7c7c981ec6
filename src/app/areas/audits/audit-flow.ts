import { AUDIT_STATUS_FAILED, AUDIT_STATUS_PASSED, AuditResult } from './audit-completion';
import type { AuditFillingService } from './audit-filling.service';
import { RESPONSE_TYPE_SEVERAL, RESPONSE_TYPE_SINGLE, RESPONSE_TYPE_TEXT } from './audit-question-node';
import { PROCEED_FAIL, PROCEED_GOTO, PROCEED_PASS } from './audit-question-option';
import { AuditQuestion, ChosenAudit, OfferedOption, RESPONSE_TYPE_FOLDER } from './to-do-audit';

/** How long the notice stays that an audit is finished, in milliseconds. */
const NOTICE_TIME = 1500;

/** The way through the questions of a run, one at a time. */
export class AuditFlow {
  currentAudit = 0;
  currentQuestion = 0;
  /** Whether an audit was just finished. The next one follows in a moment. */
  auditComplete = false;
  /** Whether there is nothing more to answer. */
  auditCompleteAll = false;
  /**
   * Whether the technician may go back from the signature to the questions. After an answer that failed the run he may
   * do so only if he had reached the end before.
   */
  allowBackFromSign = false;
  /** The result of the audits, if an answer has decided it. */
  verdict: AuditResult | null = null;

  private lastQuestionPosition = 0;
  private notice?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly run: AuditFillingService,
    readonly audits: ChosenAudit[],
  ) {
    this.beginAudit();
  }

  get audit(): ChosenAudit {
    return this.audits[this.currentAudit];
  }

  get question(): AuditQuestion | undefined {
    return this.auditCompleteAll ? undefined : this.audit.questions[this.currentQuestion];
  }

  get groupAuditStatus(): number {
    return this.verdict === 'fail' ? AUDIT_STATUS_FAILED : AUDIT_STATUS_PASSED;
  }

  get hasAnswers(): boolean {
    const isTouched = (question: AuditQuestion) => question.answer !== null || hasTicked(question);
    return this.audits.some(({ questions }) => questions.some(isTouched));
  }

  get canGoOn(): boolean {
    const { question } = this;
    if (!question || this.auditComplete) return false;
    const { answer, mandatory, otherSelected, otherOptionLabel, responseType } = question;
    if (responseType === RESPONSE_TYPE_SINGLE && otherSelected) return !!otherOptionLabel?.trim();
    return !mandatory || answer !== null || hasTicked(question);
  }

  /**
   * The next question follows at once, unless the option has a message to read. Without an option, the answer is
   * "Other", and the technician writes it himself.
   */
  answerQuestion(question: AuditQuestion, option?: OfferedOption): void {
    // Of two quick taps, the second may come before the screen has changed.
    if (question !== this.question || question.answer !== null) return;
    question.answer = option ? question.options.indexOf(option) : -1;
    question.otherSelected = !option;
    if (option && !hasMessage(option)) this.nextQuestion();
  }

  nextQuestion(isSkipped = false): void {
    const { audit, question } = this;
    if (!question || this.auditComplete) return;
    if (question.responseType === RESPONSE_TYPE_SEVERAL && question.answer === null && hasTicked(question)) {
      const ticked = question.options.filter(({ checked }) => checked);
      question.answer = ticked.map(option => String(question.options.indexOf(option)));
      if (ticked.some(hasMessage)) return;
    }
    this.lastQuestionPosition = this.currentQuestion;
    this.takeAction(getChosen(question)?.proceedAction);
    if (question.responseType !== RESPONSE_TYPE_FOLDER) this.run.storeResult(question, audit.id, audit.title);
    if (audit.result === 'fail') this.auditCompleteAll = true;
    else if (audit.result === 'end') this.finishCurrentAudit();
    else this.goTo(isSkipped ? this.getIndexBehind(question) : this.getNextIndex(question));
  }

  /** Goes back to the question that was left last. Each further call goes one question up in the list. */
  lastQuestion(): void {
    this.stopNotice();
    this.auditCompleteAll = false;
    this.currentQuestion = this.lastQuestionPosition--;
  }

  /** Clears the answer that shows, so that the technician can give another one. */
  undo(): void {
    this.pause();
    this.verdict = null;
    for (const audit of this.audits) if (audit === this.audit || audit.result === 'fail') audit.result = null;
    const question = this.question!;
    Object.assign(question, { answer: null, otherSelected: false, otherOptionLabel: null });
    for (const option of question.options) option.checked = false;
  }

  /** Keeps the next audit from following by itself while the technician is elsewhere. */
  pause(): void {
    if (this.auditComplete) this.lastQuestion();
  }

  private beginAudit(): void {
    const { id: ID, title: Title } = this.audit;
    this.run.saveAuditResult({ ResultType: 'node', NodeType: 'category', ID, Title });
    this.currentQuestion = 0;
  }

  private takeAction(action?: number | null): void {
    if (action === PROCEED_FAIL) {
      this.verdict = 'fail';
      for (const audit of this.audits) audit.result = 'fail';
    } else if (action === PROCEED_PASS && this.verdict !== 'fail') this.verdict = this.audit.result = 'end';
  }

  private goTo(index: number): void {
    if (index < this.audit.questions.length) this.currentQuestion = index;
    else this.finishCurrentAudit();
  }

  private finishCurrentAudit(): void {
    if (this.currentAudit === this.audits.length - 1) {
      this.auditCompleteAll = this.allowBackFromSign = true;
      return;
    }
    this.auditComplete = true;
    this.notice = setTimeout(() => {
      this.auditComplete = false;
      this.currentAudit++;
      this.beginAudit();
    }, NOTICE_TIME);
  }

  private stopNotice(): void {
    clearTimeout(this.notice);
    this.auditComplete = false;
  }

  /**
   * The index of the question that follows an answer: the one to which it leads, the first one in the folder to which
   * it leads, or else the next in the list.
   */
  private getNextIndex(question: AuditQuestion): number {
    const { proceedAction, goTo } = getChosen(question) ?? {};
    const { questions } = this.audit;
    const isIn = (ids: number[]) => ids.includes(goTo!);
    const find = (isMeant: (item: AuditQuestion) => boolean) =>
      proceedAction === PROCEED_GOTO && goTo ? questions.findIndex(isMeant) : -1;
    const target = find(({ id }) => id === goTo);
    const inside = find(({ subFolders, optionalSubFolder }) => isIn(subFolders) || isIn(optionalSubFolder));
    return [target, inside].find(index => index >= 0) ?? this.currentQuestion + 1;
  }

  private getIndexBehind({ id }: AuditQuestion): number {
    const last = this.audit.questions.findLastIndex(({ subFolders }) => subFolders.includes(id));
    return Math.max(last, this.currentQuestion) + 1;
  }
}

const hasMessage = ({ message, message2 }: OfferedOption) => !!message || !!message2;

const hasTicked = ({ options, otherSelected }: AuditQuestion) =>
  !!otherSelected || options.some(({ checked }) => checked);

/** The option that says what follows the answer. For a text, whatever it says, that is the first option. */
function getChosen({ answer, options, responseType }: AuditQuestion): OfferedOption | undefined {
  if (responseType === RESPONSE_TYPE_TEXT) return options[0];
  return responseType === RESPONSE_TYPE_SINGLE ? options[answer as number] : undefined;
}
