import type { EntityType } from '../../base/basics/entity-type';
import { withoutPictures } from '../../base/basics/notes';
import type { ServerRecord } from '../../base/store/server-record';
import type { CostCenter } from './cost-center';
import type { CostCenterItem } from './cost-center-item';
import type { SalesProject } from './sales-project';
import { fieldsOfItem, fieldsOfLabour, fieldsOfOneOff, fieldsOfOption, fieldsOfProject } from './sent-fields';

/** A record of a sale as the server is known to have it. */
export interface KnownRecord {
  kind: EntityType;
  tarVEXId: number;
  /** The fields that its messages send, each picture in them shortened by `withoutPictures`. */
  fields: ServerRecord;
  /** The server id of the section that an option stands in. */
  section?: number;
  /** The local id of the option that a line stands in. */
  option?: string;
}

/**
 * What the server is known to have of a sale: its records by their local ids, and the project itself under `PROJECT`.
 */
export type KnownSale = Record<string, KnownRecord>;

export const PROJECT = 'project';

/** The entity type of the lines in each list of an option. */
export const LINE_KINDS = {
  catalogs: 'catalogue-item',
  prebuilds: 'pre-build-item',
  oneOffs: 'one-off',
  labors: 'labour-item',
} as const satisfies Partial<Record<keyof CostCenter, EntityType>>;

export type LineList = keyof typeof LINE_KINDS;
export const LINE_LISTS = Object.keys(LINE_KINDS) as LineList[];

export interface SaleRecord extends KnownRecord {
  key: string;
  record: SalesProject | CostCenter | CostCenterItem;
}

/** All records of a sale that have messages of their own: the project, its options and their lines. */
export const recordsOf = (project: SalesProject, isQuote = project.isQuote): SaleRecord[] => [
  {
    key: PROJECT,
    kind: 'project',
    tarVEXId: project.tarVEXId,
    record: project,
    fields: fieldsOfProject(project),
  },
  ...project.sections.flatMap(({ costCenters, tarVEXId }) =>
    costCenters.flatMap(option => recordsOfOption(option, tarVEXId, isQuote)),
  ),
];

const recordsOfOption = (option: CostCenter, section: number, isQuote?: boolean): SaleRecord[] => [
  {
    key: option.id,
    kind: 'cost-center',
    tarVEXId: option.tarVEXId,
    section,
    record: option,
    fields: fieldsOfOption(option, isQuote),
  },
  ...LINE_LISTS.flatMap(list =>
    option[list].map((line): SaleRecord => ({
      key: line.id,
      kind: LINE_KINDS[list],
      tarVEXId: line.tarVEXId,
      option: option.id,
      record: line,
      fields: fieldsOfLine(list, line),
    })),
  ),
];

export const knownOf = (records: SaleRecord[]): KnownSale =>
  Object.fromEntries(
    records.map(({ key, record: _, fields, ...place }) => [key, { ...place, fields: fieldsWithoutPictures(fields) }]),
  );

/** Notes that the server now has these records as they are here. The id of an option also stands for its lines. */
export function addKnown(project: SalesProject, ids: string[]): void {
  const isMeant = ({ key, option = '' }: SaleRecord) => ids.includes(key) || ids.includes(option);
  Object.assign((project.known ??= {}), knownOf(recordsOf(project).filter(isMeant)));
}

/** A copy of the fields, each picture in them shortened by `withoutPictures`. */
export const fieldsWithoutPictures = (fields: object): ServerRecord =>
  JSON.parse(withoutPictures(JSON.stringify(fields)));

function fieldsOfLine(list: LineList, line: CostCenterItem): object {
  const fieldsOf = { catalogs: fieldsOfItem, prebuilds: fieldsOfItem, oneOffs: fieldsOfOneOff, labors: fieldsOfLabour };
  return (fieldsOf[list] as (line: CostCenterItem) => object)(line);
}
