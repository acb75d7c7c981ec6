import { readFileSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import {
  type AST,
  BindingPipe,
  Conditional,
  CombinedRecursiveAstVisitor,
  LiteralPrimitive,
  ParenthesizedExpression,
  type TmplAstElement,
  parseTemplate,
  tmplAstVisitAll,
} from '@angular/compiler';
import ts from 'typescript';

/**
 * Compares the texts that templates and services translate with the locale files. Prints the texts that a file lacks
 * and those that nothing uses any more, and fails if there are any.
 */
const LOCALES = 'src/assets/locale';

/** Attributes that a component translates itself. */
const TRANSLATED_ATTRIBUTES: Record<string, string[]> = { 'ion-header': ['heading', 'close'] };

/** A few texts that the locales of `PARTLY_ENGLISH` leave in English on purpose. */
const ENGLISH_ON_PURPOSE = new Set([
  'An unknown error has occurred. Error received: ',
  'Purchase order # ',
  'Site Address is same as %s Address',
  "Sorry, we don't recognise that username/password. Please try again later.",
  'Sorry, your session has expired.  You will need to log in again to continue.',
  'Technician Notes',
  'Work Completed Notes',
]);
const PARTLY_ENGLISH = ['es_ES', 'it_IT', 'nl_NL', 'pl_PL'];

/** British words that no text of the American file may contain. The keys are in British English. */
const BRITISH =
  /catalogue|centre|cheque|colour|favourite|job card|labour|licence|postcode|recognise|\bstock\b|supplier/i;

const used = new Map<string, string>();

class TemplateTexts extends CombinedRecursiveAstVisitor {
  private readonly file: string;

  constructor(file: string) {
    super();
    this.file = file;
  }

  override visitPipe(pipe: BindingPipe): void {
    if (pipe.name === 'translate') this.collect(pipe.exp);
    super.visitPipe(pipe, undefined);
  }

  override visitElement(element: TmplAstElement): void {
    for (const { name, value } of element.attributes)
      if (TRANSLATED_ATTRIBUTES[element.name]?.includes(name)) used.set(value, this.file);
    super.visitElement(element);
  }

  private collect(expression: AST): void {
    if (expression instanceof ParenthesizedExpression) this.collect(expression.expression);
    else if (expression instanceof Conditional) [expression.trueExp, expression.falseExp].forEach(e => this.collect(e));
    else if (expression instanceof LiteralPrimitive && expression.value) used.set(String(expression.value), this.file);
  }
}

function readTemplate(template: string, file: string): void {
  const { nodes, errors } = parseTemplate(template, file);
  if (errors?.length) throw new Error(`${file}: ${errors[0].msg}`);
  tmplAstVisitAll(new TemplateTexts(file), nodes);
}

const TRANSLATING = /(^|\.)(translate|translateService|translation)\.(instant|get|stream)$/;

function readSource(source: string, file: string): void {
  const collect = (node: ts.Node): void => {
    if (ts.isStringLiteralLike(node)) used.set(node.text, file);
    else if (ts.isConditionalExpression(node)) [node.whenTrue, node.whenFalse].forEach(collect);
    else if (ts.isPropertyAssignment(node)) collect(node.initializer);
    else if (ts.isObjectLiteralExpression(node) || ts.isArrayLiteralExpression(node)) ts.forEachChild(node, collect);
  };
  const visit = (node: ts.Node): void => {
    if (ts.isCallExpression(node)) {
      const called = node.expression.getText().replace(/\s/g, '');
      if (called === 'translatable' || TRANSLATING.test(called)) node.arguments.slice(0, 1).forEach(collect);
    }
    if (ts.isPropertyAssignment(node) && node.name.getText() === 'template' && ts.isStringLiteralLike(node.initializer))
      readTemplate(node.initializer.text, file);
    ts.forEachChild(node, visit);
  };
  visit(ts.createSourceFile(file, source, ts.ScriptTarget.Latest, true));
}

for (const name of readdirSync('src/app', { recursive: true, encoding: 'utf8' })) {
  const file = join('src/app', name);
  if (file.endsWith('.html')) readTemplate(readFileSync(file, 'utf8'), file);
  else if (file.endsWith('.ts') && !file.endsWith('.spec.ts')) readSource(readFileSync(file, 'utf8'), file);
}

let faults = 0;
for (const name of readdirSync(LOCALES)) {
  const locale = basename(name, '.json');
  const texts: Record<string, string> = JSON.parse(readFileSync(join(LOCALES, name), 'utf8'));
  const expected = [...used.keys()].filter(text => !(PARTLY_ENGLISH.includes(locale) && ENGLISH_ON_PURPOSE.has(text)));
  const missing = expected.filter(text => !(text in texts));
  const unused = Object.keys(texts).filter(text => !expected.includes(text));
  const british = locale === 'en_US' ? Object.values(texts).filter(text => BRITISH.test(text)) : [];
  for (const text of missing) console.log(`${locale} lacks ${JSON.stringify(text)} (${used.get(text)})`);
  for (const text of unused) console.log(`${locale} holds ${JSON.stringify(text)}, which nothing uses`);
  for (const text of british) console.log(`${locale} says ${JSON.stringify(text)}, which is British`);
  faults += missing.length + unused.length + british.length;
}
console.log(`${used.size} texts, ${faults} faults`);
process.exitCode = faults ? 1 : 0;
