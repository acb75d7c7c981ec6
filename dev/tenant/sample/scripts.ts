import type { ServerRecord } from '../records.ts';
import { COST_CENTRES } from './company.ts';

/** The types of scripts, by the texts into which they can be inserted. */
const QUOTE = 0;
const JOB = 1;
const TASK = 4;

/** Texts that the office has written for the technicians. */
export function sampleScripts() {
  const everywhere = Object.values(COST_CENTRES).map(({ Id }) => Id);
  const script = (Id: number, ScriptName: string, ScriptType: number, lines: string[], DepartmentId = everywhere) => ({
    Id,
    ScriptName,
    ScriptType,
    Script: lines.map(line => `<div>${line}</div>`).join(''),
    CompanyId: 0,
    DepartmentId,
  });

  return {
    scripts: [
      script(1, 'Quote: what is included', QUOTE, [
        'Dear [customerName],',
        'this price is for [siteFullAddress] and holds for 30 days from [todayDate].',
        'Questions? Call [loggedEmployeeName], [loggedEmployeeMobile].',
      ]),
      script(2, 'Work finished', JOB, [
        'Work completed and area left clean.',
        'Shown to [siteContact] on [todayDate].',
      ]),
      script(
        3,
        'Tank replaced',
        JOB,
        ['Old tank removed and disposed of.', 'New tank filled, set to 60 °C, relief valve tested.'],
        [COST_CENTRES.hotWater.Id],
      ),
      script(4, 'Call the customer back', TASK, ['Call back about job [projectNo].']),
    ] as ServerRecord[],

    scriptsFields: [
      'customerName',
      'siteFullAddress',
      'siteContact',
      'todayDate',
      'projectNo',
      'loggedEmployeeName',
      'loggedEmployeeMobile',
    ].map((ScriptFieldName, at): ServerRecord => ({ Id: at + 1, ScriptFieldName })),

    quoteForms: [
      { Id: 1, FormName: 'Quote with terms', FormCompanyID: 0, TemplateType: 'csv', Show: 3 },
    ] as ServerRecord[],
  };
}
