import type { Answer } from '../../http.ts';
import { done, need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { recordsOf } from '../list.ts';
import { findProject, saveProject } from '../projects.ts';
import type { ServerRecord } from '../records.ts';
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

  'POST attachments': call => {
    const { tenant, body } = call;
    need(body, 'FileName', 'Base64');
    const owner = findOwner(call, body);
    const { attachments, attachmentFiles } = tenant.state;
    const TempName = `f${8001 + Object.keys(attachmentFiles).length}`;
    attachmentFiles[TempName] = body['Base64'];
    const { FileName: Name, AttachmentFolderId: FolderID = null } = body;
    const FileType = Name.endsWith('.pdf') ? 'application/pdf' : 'image/jpeg';
    attachments.push({ ...owner, Name, FileType, FolderID, TempName, Uploading: 0, IsEditable: true });
    updateProjects(call, owner);
    return ok({ TmpName: TempName });
  },

  'PATCH attachments/multiple': call => {
    need(call.body, 'FileName');
    const attachment = find(call, call.body);
    attachment['Name'] = call.body['FileName'];
    updateProjects(call, attachment);
    return ok({ TmpName: attachment['TempName'] });
  },

  'DELETE attachments/multiple': call => {
    const { tenant, query } = call;
    const { attachments } = tenant.state;
    const attachment = find(call, { ...query, IsQuote: query['IsQuote'] === 'true' });
    attachments.splice(attachments.indexOf(attachment), 1);
    updateProjects(call, attachment);
    return done;
  },

  'GET attachmentView': ({ tenant, query }) => view(tenant, query['tempName']),
  // Older servers have the same files at these addresses.
  'GET :type/:id/attachments/files/:tempName/view': ({ tenant, params }) => view(tenant, params['tempName']),
  'GET setup/assetTypes/:id/attachments/files/:tempName/view': ({ tenant, params }) => view(tenant, params['tempName']),
  'GET sites/:site/assets/:id/attachments/files/:tempName/view': ({ tenant, params }) =>
    view(tenant, params['tempName']),

  'GET projectAttachments': call => {
    const { type: Type, id: ID, tmpName: TmpName } = call.query;
    const { FileType, Name, TempName } = find(call, { Type, ID, TmpName });
    return ok([{ FileType, Filename: Name, Base64Data: call.tenant.state.attachmentFiles[TempName] }]);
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

/** The record that a file belongs to. Some requests name a job or quote by `ProjectId` and `IsQuote` instead. */
function findOwner(call: Call, { ID, Type, ProjectId, IsQuote }: ServerRecord): { ID: number; Type: string } {
  const owner = ProjectId ? { ID: Number(ProjectId), Type: IsQuote ? 'quotes' : 'jobs' } : { ID: Number(ID), Type };
  need(owner, 'ID', 'Type');
  if (owner.Type === 'jobs' || owner.Type === 'quotes') findProject(call, owner.ID, owner.Type === 'quotes');
  if (!owner.ID) throw new Refusal(422, 'The server gave nothing this id.');
  return owner;
}

function find(call: Call, named: ServerRecord): ServerRecord {
  need(named, 'TmpName');
  const { ID, Type } = findOwner(call, named);
  const isNamed = (one: ServerRecord) =>
    one['ID'] === ID && one['Type'] === Type && one['TempName'] === named['TmpName'];
  const found = call.tenant.state.attachments.find(isNamed);
  if (!found) throw new Refusal(404, 'There is no such file.');
  return found;
}

/**
 * Updates the jobs and quotes that list the files of this owner. Their records list their own files and those of their
 * site.
 */
function updateProjects(call: Call, { ID, Type }: ServerRecord): void {
  const { jobs, quotes } = call.tenant.state;
  const isConcerned = ({ Id, IsQuote, SiteID }: ServerRecord) =>
    Type === 'sites' ? SiteID === ID : Type === (IsQuote ? 'quotes' : 'jobs') && Id === ID;
  for (const project of [...jobs, ...quotes].filter(isConcerned)) saveProject(call, project);
}

function view({ state }: Tenant, tempName: string): Answer {
  const content = state.attachmentFiles[tempName];
  if (!content) throw new Refusal(404, 'There is no such file.');
  const FileType = state.attachments.find(({ TempName }) => TempName === tempName)?.['FileType'];
  return { status: 200, headers: { 'Content-Type': FileType }, body: Buffer.from(content, 'base64') };
}
