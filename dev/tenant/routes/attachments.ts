import type { Answer } from '../../http.ts';
import { done, need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { recordsOf } from '../list.ts';
import type { ServerRecord } from '../sample/sample.ts';
import type { Tenant } from '../tenant.ts';

type Owners = Record<string, number[]>;

export const attachmentRoutes: Routes = {
  'GET attachments': call => {
    const { attachments, attachmentFolders } = call.tenant.state;
    const owners = ownersAsked(call);
    const isAsked = ({ Type, ID }: ServerRecord) => owners[Type]?.includes(ID);
    return ok({
      Attachments: attachments.filter(isAsked),
      AttachmentFolders: attachmentFolders.filter(isAsked),
      AttachmentIds: owners,
    });
  },

  'POST attachments': ({ tenant, body }) => {
    need(body, 'FileName', 'Base64');
    const { attachments, attachmentFiles } = tenant.state;
    const TempName = `f${8001 + Object.keys(attachmentFiles).length}`;
    attachmentFiles[TempName] = body['Base64'];
    const { FileName: Name, AttachmentFolderId: FolderID = null } = body;
    const FileType = Name.endsWith('.pdf') ? 'application/pdf' : 'image/jpeg';
    const owner = findOwner(tenant, body);
    attachments.push({ ...owner, Name, FileType, FolderID, TempName, Uploading: 0, IsEditable: true });
    listWithProject(tenant, owner);
    return ok({ TmpName: TempName });
  },

  'PATCH attachments/multiple': ({ tenant, body }) => {
    need(body, 'FileName');
    const attachment = find(tenant, body);
    attachment['Name'] = body['FileName'];
    listWithProject(tenant, attachment);
    return ok({ TmpName: attachment['TempName'] });
  },

  'DELETE attachments/multiple': ({ tenant, query }) => {
    const { attachments } = tenant.state;
    const attachment = find(tenant, { ...query, IsQuote: query['IsQuote'] === 'true' });
    attachments.splice(attachments.indexOf(attachment), 1);
    listWithProject(tenant, attachment);
    return done;
  },

  'GET attachmentView': ({ tenant, query }) => view(tenant, query['tempName']),
  // Where older servers have the same files.
  'GET :type/:id/attachments/files/:tempName/view': ({ tenant, params }) => view(tenant, params['tempName']),
  'GET setup/assetTypes/:id/attachments/files/:tempName/view': ({ tenant, params }) => view(tenant, params['tempName']),
  'GET sites/:site/assets/:id/attachments/files/:tempName/view': ({ tenant, params }) =>
    view(tenant, params['tempName']),

  'GET projectAttachments': ({ tenant, query }) => {
    need(query, 'type', 'id');
    const {
      FileType,
      Name: Filename,
      TempName,
    } = find(tenant, {
      ID: query['id'],
      Type: query['type'],
      TmpName: query['tmpName'],
    });
    return ok([{ FileType, Filename, Base64Data: tenant.state.attachmentFiles[TempName] }]);
  },
};

function ownersAsked(call: Call): Owners {
  const { query, tenant } = call;
  const { jobs, quotes, sites, tasks, attachments } = tenant.state;
  if (query['attachmentType']) return { [query['attachmentType']]: [Number(query['attachmentID'])] };
  if (query['taskID']) return { tasks: query['taskID'].split(',').map(Number) };
  if (query['projectID'])
    return {
      [query['quote'] === 'true' ? 'quotes' : 'jobs']: [Number(query['projectID'])],
      sites: [Number(query['siteID'])],
    };
  need(query, 'isweek');
  const idsOf = (records: ServerRecord[]) => recordsOf(call, records, 'SharedCustomers').map(({ Id }) => Id);
  const ofType = (type: string) => attachments.filter(({ Type }) => Type === type).map(({ ID }) => ID);
  return {
    jobs: idsOf(jobs),
    quotes: idsOf(quotes),
    sites: idsOf(sites),
    tasks: tasks.map(({ TaskID }) => TaskID),
    assets: ofType('assets'),
    assetTypes: ofType('assetTypes'),
    assetTestResult: ofType('assetTestResult'),
  };
}

/** Older apps name a job or quote. */
function findOwner({ state }: Tenant, { ID, Type, ProjectId, IsQuote }: ServerRecord): { ID: number; Type: string } {
  const owner = ProjectId ? { ID: Number(ProjectId), Type: IsQuote ? 'quotes' : 'jobs' } : { ID: Number(ID), Type };
  need(owner, 'ID', 'Type');
  const isProject = owner.Type === 'jobs' || owner.Type === 'quotes';
  if (isProject && !state[owner.Type as 'jobs'].some(({ Id }) => Id === owner.ID))
    throw new Refusal(422, 'There is no such job or quote.', 216);
  if (!owner.ID) throw new Refusal(422, 'The server gave nothing this id.');
  return owner;
}

function find(tenant: Tenant, named: ServerRecord): ServerRecord {
  need(named, 'TmpName');
  const { ID, Type } = findOwner(tenant, named);
  const isNamed = (one: ServerRecord) =>
    one['ID'] === ID && one['Type'] === Type && one['TempName'] === named['TmpName'];
  const found = tenant.state.attachments.find(isNamed);
  if (!found) throw new Refusal(404, 'There is no such file.');
  return found;
}

/** Older apps read the files of a job in its own record. */
function listWithProject(tenant: Tenant, { ID, Type }: ServerRecord): void {
  if (Type !== 'jobs' && Type !== 'quotes') return;
  const Attachments = tenant.state.attachments
    .filter(one => one['ID'] === ID && one['Type'] === Type)
    .map(({ Name, FolderID, TempName, FileType, IsEditable }) => ({
      FileName: Name,
      FolderID,
      TmpFileName: TempName,
      FileType,
      CanDelete: IsEditable,
    }));
  tenant.save(tenant.state[Type as 'jobs'], { Id: ID, Attachments });
}

function view({ state }: Tenant, tempName: string): Answer {
  const content = state.attachmentFiles[tempName];
  if (!content) throw new Refusal(404, 'There is no such file.');
  const FileType = state.attachments.find(({ TempName }) => TempName === tempName)?.['FileType'];
  return { status: 200, headers: { 'Content-Type': FileType }, body: Buffer.from(content, 'base64') };
}
