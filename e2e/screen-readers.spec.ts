import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { AxeResults } from 'axe-core';
import type { Page } from '@playwright/test';
import { inDays } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { button, startWork } from './support/login.ts';
import { showPage } from './support/menu.ts';

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** What a screen reader, weak eyes or a thumb in a glove would stumble over on what shows now. */
async function expectReadable(page: Page, name: string): Promise<void> {
  // What still fades in has less contrast.
  await page.waitForTimeout(600);
  const { violations }: AxeResults = await page.evaluate(async script => {
    const { axe } = window as any;
    if (!axe) new Function(script)();
    const { axe: loaded } = window as any;
    loaded.configure({
      checks: ['target-size', 'target-offset'].map(id => ({ id, options: { minSize: 44, minOffset: 44 } })),
    });
    return loaded.run({ runOnly: ['wcag2a', 'wcag2aa', 'wcag21aa', 'wcag22aa', 'best-practice'] });
  }, AXE);
  const found = violations.flatMap(({ id, nodes }) => nodes.map(node => `${id}: ${node.target.flat().join(' ')} ${node.html.slice(0, 200)} ${node.any.concat(node.all,node.none).map(c=>c.message).join('; ')}`));
  expect.soft(found, name).toEqual([]);
}
