import type { Answer } from '../../http.ts';
import { ok, Refusal, type Call, type Routes } from '../call.ts';
import { browsedPage, isFound, list } from '../list.ts';
import type { ServerRecord } from '../records.ts';

/**
 * The price book: what the app downloads as a whole, and what technicians browse page by page while they are online.
 */
export const priceBookRoutes: Routes = {
  'GET catalogs': call => {
    const { query, tenant } = call;
    const { catalogue, catalogueImages } = tenant.state;
    const { downloadAttachmentIds: ids, onlineCatalog, loadAttachments } = query;
    if (ids) return ok(ids.split(',').map(id => withImages(find(catalogue, id), catalogueImages)));
    if (onlineCatalog) return browse(call, catalogue, tenant.state.catalogueGroups);
    return list(call, loadAttachments === 'true' ? catalogueImages : catalogue, 'SharedCatalog');
  },
  'GET catalogs/:id': ({ tenant, params, query }) => {
    const item = find(tenant.state.catalogue, params['id']);
    return ok(query['loadAttachments'] === 'true' ? withImages(item, tenant.state.catalogueImages) : item);
  },
  'GET catalogsGroups': call => list(call, call.tenant.state.catalogueGroups, 'SharedCatalog'),
  'GET searchCatalogs': call => {
    const { catalogue, catalogueGroups } = call.tenant.state;
    return browse(call, catalogue, catalogueGroups, ({ Id, Name, PartNo, Favourite }) => ({
      tarVEXId: Id,
      name: Name,
      partNo: PartNo,
      favourite: Favourite,
    }));
  },
  'GET searchCatalogGroups': ({ tenant, query }) =>
    ok(
      childrenOf(tenant.state.catalogueGroups, query['groupId']).map(({ Id, Name, ParentId }) => ({
        tarVEXId: Id,
        name: Name,
        parentID: ParentId,
      })),
    ),

  'GET prebuilds': call => {
    const { prebuilds, prebuildImages, prebuildGroups } = call.tenant.state;
    if (call.query['onlinePrebuilds']) return browse(call, prebuilds, prebuildGroups);
    return list(call, call.query['loadAttachments'] === 'true' ? prebuildImages : prebuilds, 'SharedCatalog');
  },
  'GET prebuilds/:id': ({ tenant, params, query }) => {
    const { prebuilds, prebuildImages, serviceFees } = tenant.state;
    const item = find([...prebuilds, ...serviceFees], params['id']);
    return ok(query['loadAttachments'] === 'true' ? withImages(item, prebuildImages) : item);
  },
  'GET prebuildsGroups': call => {
    const { prebuildGroups } = call.tenant.state;
    if (call.query['onlinePrebuildsGroups']) return ok(childrenOf(prebuildGroups, call.query['groupId']));
    return list(call, prebuildGroups, 'SharedCatalog');
  },
  'GET serviceFees': call => list(call, call.tenant.state.serviceFees, 'SharedDefaults'),

  'GET setup/materials/pricingTiers': call => list(call, call.tenant.state.pricingTiers, 'SharedCatalog'),
  'GET setup/materials/uoms': call => list(call, call.tenant.state.uoms, 'SharedCatalog'),
};

/** The items of a group, or what a search finds in it and below. */
function browse(
  call: Call,
  items: ServerRecord[],
  groups: ServerRecord[],
  toRow = (item: ServerRecord): ServerRecord => item,
): Answer {
  const { groupId, search, supplierID } = call.query;
  const open = Number(groupId || 0);
  const isBelow = (id: number): boolean =>
    id === open || (id !== 0 && isBelow(groups.find(({ Id }) => Id === id)?.['ParentId'] ?? 0));
  // The items of a supplier are listed without groups.
  const isThere = ({ ParentGroupId }: ServerRecord) =>
    !!supplierID || (search ? isBelow(ParentGroupId) : ParentGroupId === open);
  const found = items.filter(item => !item['Archived'] && isThere(item) && isFound(item, search));
  return browsedPage(call, found.map(toRow));
}

const childrenOf = (groups: ServerRecord[], groupId = '') =>
  groups.filter(({ ParentId, Archived }) => ParentId === Number(groupId) && !Archived);

const withImages = (item: ServerRecord, images: ServerRecord[]) => ({
  ...item,
  Attachments: images.find(({ Id }) => Id === item['Id'])?.['Attachments'],
});

function find(items: ServerRecord[], id: string): ServerRecord {
  const item = items.find(({ Id }) => Id === Number(id));
  if (!item) throw new Refusal(404, 'This item does not exist.');
  return item;
}
