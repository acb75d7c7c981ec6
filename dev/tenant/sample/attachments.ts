/*
 * Supplies a few attached files with content that is generated in memory, so no files on disk are
 * needed. The records describe each file and point to its content by TempName, and the content is
 * kept as base64. One file lies in a folder of its job; the others have no folder.
 */
import type { ServerRecord } from '../records.ts';

const HOT_WATER_JOB = 1004;
const RENOVATION_JOB = 1009;
const WALSH_HOME = 501;
const DRAWINGS = 31;

const PLAN = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 240" fill="none" stroke="#1f2937">
<rect width="320" height="240" fill="#fff" stroke="none"/><path d="M20 20h280v200H180M140 220H20V20" stroke-width="6"/>
<rect x="30" y="30" width="70" height="140" rx="12"/><rect x="240" y="30" width="50" height="40"/><circle cx="265" cy="150" r="18"/>
<path d="M65 170v30h200v-32M265 70v62" stroke="#1976d2" stroke-width="3" stroke-dasharray="8 5"/></svg>`;

/** The files that the office has attached to jobs and sites, and the content of each file by its `TempName`. */
export function sampleAttachments() {
  // The type follows from the ending, and anything but .pdf counts as an SVG image. Each TempName
  // needs an entry of the same name in attachmentFiles below.
  const file = (Type: string, ID: number, Name: string, TempName: string, FolderID: number | null = null) => ({
    ID,
    Type,
    Name,
    FileType: Name.endsWith('.pdf') ? 'application/pdf' : 'image/svg+xml',
    FolderID,
    TempName,
    Uploading: 0,
    IsEditable: false,
  });
  // btoa takes only characters up to U+00FF and throws on others, which limits the text of the
  // plan and the PDFs.
  return {
    attachments: [
      file('jobs', HOT_WATER_JOB, 'Safe work on hot water units.pdf', 'f7001'),
      file('jobs', RENOVATION_JOB, 'Bathroom, new layout.svg', 'f7002', DRAWINGS),
      file('sites', WALSH_HOME, 'Where the water is shut off.pdf', 'f7003'),
    ] as ServerRecord[],
    attachmentFolders: [
      { ID: RENOVATION_JOB, FolderName: 'Drawings', FolderID: DRAWINGS, Type: 'jobs', ParentID: null },
    ] as ServerRecord[],
    attachmentFiles: {
      f7001: btoa(pdf('Turn off power and water. Let the tank cool down.')),
      f7002: btoa(PLAN),
      f7003: btoa(pdf('Stop tap: behind the letter box, left of the gate.')),
    } as Record<string, string>,
  };
}

/** A PDF of one page with one line of text. */
function pdf(line: string): string {
  // The text stands between parentheses in PDF syntax, so the line must not hold a backslash or an
  // unpaired parenthesis.
  const text = `BT /F1 18 Tf 50 780 Td (${line}) Tj ET`;
  // Objects refer to each other by number, which is their position here plus one: the page, third
  // in the list, is `3 0 R`. Moving one means changing the references. Length counts characters,
  // which equals bytes only for ASCII text.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ];
  const body = objects.map((object, at) => `${at + 1} 0 obj${object}endobj\n`).join('');
  // Size is one more than the highest object number, so five objects give 6.
  return `%PDF-1.4\n${body}trailer<</Root 1 0 R/Size 6>>\n%%EOF`;
}
