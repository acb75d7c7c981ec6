import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';
import { ATTACHMENTS_FOLDER, Attachment } from '../files/attachment';
import { asFileName } from '../files/file.service';
import { AttachmentLists, AttachmentSaveApiDataService } from './attachment-save-api-data.service';

/** The lowest version of a server that gives all files at one address. */
const API_VERSION_REQUIRE = '19.0';

/** Transfers files and their lists between the device and the tenant server. */
@Injectable({ providedIn: 'root' })
export class AttachmentsAPIService {
  private readonly api = inject(APIService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly attachmentSaveApiDataService = inject(AttachmentSaveApiDataService);
  private readonly commonService = inject(CommonService);
  private readonly logService = inject(LogService);
  private readonly userService = inject(UserService);

  /** Downloads the lists of the files for this week's work. */
  async downloadAttachments(checkLocalData: boolean): Promise<unknown> {
    return this.assignedDataAPIService.storeAssignedData({
      type: 'attachments',
      scope: this.api.COMPANY_SHARED_CUSTOMERS,
      table: this.attachmentSaveApiDataService,
      checkLocalData,
      query: { isweek: 1, module: await this.getModuleName() },
    });
  }

  /** Downloads the lists of files of a job or quote and of its site. */
  downloadProjectAttachments(
    projectId: number,
    siteId: number,
    companyId: number,
    isQuote: boolean,
  ): Promise<AttachmentLists> {
    const query = `quote=${isQuote}&siteID=${siteId}&projectID=${projectId}`;
    return this.getLists(companyId, query, { [isQuote ? 'quotes' : 'jobs']: [projectId], sites: [siteId] });
  }

  downloadAttachmentsTaskAttachments(taskIds: number[], companyId: number): Promise<AttachmentLists> {
    return this.getLists(companyId, `taskID=${taskIds.join()}`, { tasks: taskIds });
  }

  downloadAttachmentByTypeAndId(type: string, id: number, companyId = 0): Promise<AttachmentLists> {
    return this.getLists(companyId, `attachmentType=${type}&attachmentID=${id}`, { [type]: [id] });
  }

  /**
   * The lists of single records. The server may leave out records without files, so the answer gets the ids of all that
   * were asked for.
   */
  private async getLists(
    companyId: number,
    query: string,
    asked: NonNullable<AttachmentLists['AttachmentIds']>,
  ): Promise<AttachmentLists> {
    const route = `companies/${companyId}/attachments/?${query}&module=${await this.getModuleName()}`;
    const answer = await this.api.get<AttachmentLists | null>(route);
    if (!answer?.AttachmentIds) throw new Error(`This is no list of attachments: ${route}`);
    return { ...answer, AttachmentIds: { ...answer.AttachmentIds, ...asked } };
  }

  /**
   * Downloads a file and gives its address on the device. Older servers find a file of an asset only with the asset's
   * site.
   */
  async downloadFile(
    id: number | string,
    type: string,
    tempName: string,
    name: string,
    companyId: number,
    siteID?: number | '' | null,
  ): Promise<string> {
    const sourceURL = `companies/${companyId}/${await this.getSourcePath(id, type, tempName, siteID)}`;
    const destinationURL = this.getDestinationURL(tempName, name);
    this.logService.log('[AttachmentsAPIService] downloadFile() sourceURL destinationURL', sourceURL, destinationURL);
    return decodeURI(await this.api.downloadFile(sourceURL, destinationURL));
  }

  private async getSourcePath(
    id: number | string,
    type: string,
    tempName: string,
    siteID?: number | '' | null,
  ): Promise<string> {
    const key = encodeURIComponent(tempName);
    if (await this.commonService.isMobileAPIVersionGTE(API_VERSION_REQUIRE))
      return `attachmentView/?module=CM&tempName=${key}`;
    const file = `attachments/files/${key}/view/`;
    if (type === 'assetTypes') return `setup/assetTypes/${id}/${file}`;
    if (type === 'assets') return `sites/${siteID}/assets/${id}/${file}`;
    return `${type}/${id}/${file}`;
  }

  /** Where the file is on the device, once it was downloaded. */
  getDestinationURL(tempName: string, name: string): string {
    const folder = asFileName(tempName);
    return `${ATTACHMENTS_FOLDER}/${folder}/${folder}${asFileName(this.commonService.getFileExtension(name))}`;
  }

  /** Queues new files. Fails if they can't be queued, as `update` and `delete` do. */
  async upload(attachments: Attachment[]): Promise<void> {
    await this.apiMessageService.createPostMessage(await this.toMessages(attachments));
  }

  /** Queues the new names of files that are on the server. */
  async update(attachments: Attachment[]): Promise<void> {
    await this.apiMessageService.createPatchMessage(await this.toMessages(attachments));
  }

  async delete(attachment: Attachment): Promise<void> {
    await this.apiMessageService.createDeleteMessage(await this.toMessages([attachment]));
  }

  private async toMessages(attachments: Attachment[]) {
    const moduleName = await this.getModuleName();
    for (const { name, id, type } of attachments)
      this.logService.log(`attachments-api.service: attachment name ${name}, ID is ${id}, attachment type is ${type}.`);
    return attachments.map(attachment => ({ entityObj: Object.assign(attachment, { moduleName }) }));
  }

  private async getModuleName(): Promise<string> {
    return (await this.userService.getCurrentModuleName()) ?? '';
  }
}
