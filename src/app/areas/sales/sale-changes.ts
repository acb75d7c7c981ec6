import { MessageConfiguration } from '../../base/basics/message-configuration';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { KnownRecord, LINE_KINDS, LINE_LISTS, LineList, fieldsWithoutPictures, recordsOf } from './known-sale';
import { SalesProject } from './sales-project';

const LINE_CLASSES: Record<LineList, new () => CostCenterItem> = {
  catalogs: CostCenterCatalogItem,
  prebuilds: CostCenterPrebuildItem,
  oneOffs: CostCenterOneOffItem,
  labors: CostCenterLabourItem,
};

export const wholeProject = (project: SalesProject): MessageConfiguration => ({
  entityObj: project,
  customerObj: project.customerDetails,
  siteObj: project.siteDetails,
});

/**
 * What must be sent for a sale, because it differs from `known`, which is what the server has. An option that the
 * customer doesn't take is deleted from a job, but stays in a quote.
 */
export function changesOf(project: SalesProject): MessageConfiguration[] {
  // By the project's own id, the server recognises the message at every attempt.
  if (!(project.tarVEXId > 0)) return [{ ...wholeProject(project), messageId: project.id }];
  const known = project.known ?? {};
  const options = new Map(project.getProjectCostCenters().map(option => [option.id, option]));
  const isSold = (id: string) => !!project.isQuote || options.get(id)!.isSelected !== false;
  const [own, ...all] = recordsOf(project);
  const records = all.filter(({ key, option }) => isSold(option ?? key));
  const here = new Set(records.map(({ key }) => key));
  const gone = Object.entries(known).filter(
    // A deleted option takes its lines along.
    ([key, { kind, option }]) => kind !== 'project' && !here.has(key) && (!option || here.has(option)),
  );
  const changed = [...records, own].filter(
    // The message that creates an option also creates its lines.
    ({ key, fields, option }) => (!option || known[option]) && isDifferent(fields, known[key]?.fields),
  );
  return [
    ...gone.map(([key, record]) => deletionOf(project, key, record, options)),
    ...changed.map(({ record, option }) => {
      // The address names the module in which the project is worked on.
      record.moduleName = project.moduleName;
      if (record === project) return wholeProject(project);
      return { entityObj: record, projectObj: project, ...(option && { costCenterObj: options.get(option) }) };
    }),
  ];
}

/**
 * Whether any of these fields differs from what the server is known to have. Fields that only `known` has don't count.
 */
export function isDifferent(fields: object, known?: object): boolean {
  const isSame = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) === JSON.stringify((known as Record<string, unknown>)[name]);
  return !known || !Object.entries(fieldsWithoutPictures(fields)).every(isSame);
}

/**
 * The change that deletes a record on the server. If the project has lost the record, its ids are enough for the
 * address.
 */
function deletionOf(
  project: SalesProject,
  id: string,
  { kind, tarVEXId, section: sectionID, option }: KnownRecord,
  options: Map<string, CostCenter>,
): MessageConfiguration {
  const { moduleName } = project;
  const list = LINE_LISTS.find(one => LINE_KINDS[one] === kind);
  if (!list || !option) {
    const entityObj = options.get(id) ?? Object.assign(new CostCenter(), { id, tarVEXId, sectionID });
    return { entityObj: Object.assign(entityObj, { moduleName }), projectObj: project, isDeleteMsg: true };
  }
  const entityObj = Object.assign(new LINE_CLASSES[list](), { id, tarVEXId, moduleName });
  const costCenterObj = new CostCenter({ ...options.get(option), [list]: [entityObj] });
  const projectObj = new SalesProject({ ...project });
  projectObj.updateCostCenter(costCenterObj);
  return { entityObj, projectObj, costCenterObj, isDeleteMsg: true };
}
