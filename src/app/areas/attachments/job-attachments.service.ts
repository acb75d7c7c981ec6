import { Injectable, inject } from '@angular/core';
import { PhotoWithBase64 } from '../../base/device/camera-plugin.service';
import { ApiMessageDataService } from '../../base/queue/api-message-data.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { APIService } from '../../base/server/api.service';
import { ServerRecord } from '../../base/store/server-record';
import { JobsService } from '../projects/jobs.service';
import type { ListedAttachment } from '../projects/listed-attachment';
import { ProjectAttachment } from '../projects/project-attachment';
import { ProjectTS } from '../projects/project-ts';
import { AttachmentsAPIService } from './attachments-api.service';
import { ProjectAttachmentsApiService } from './project-attachments-api.service';
import { AttachmentRow, ProjectAttachmentsService } from './project-attachments.service';

export const PDF = 'application/pdf';

/** Whether two entries are the same file. A file on the server has a key, a photo that was taken here a local id. */
const isSame = (a: ListedAttachment, b: ListedAttachment): boolean =>
  a.tmpFileName && b.tmpFileName ? a.tmpFileName === b.tmpFileName : !!a.id && a.id === b.id;

/**
 * The files that older servers list with a job and its site. Each change goes into the open job and into the stored
 * one, whose other fields may be newer.
 */
@Injectable({ providedIn: 'root' })
export class JobAttachmentsService {
  private readonly api = inject(APIService);
  private readonly apiMessageDataService = inject(ApiMessageDataService);
  private readonly apiMessageDbService = inject(ApiMessageDbService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly attachmentsAPIService = inject(AttachmentsAPIService);
  private readonly files = inject(ProjectAttachmentsService);
  private readonly jobsService = inject(JobsService);
  private readonly projectAttachmentsApiService = inject(ProjectAttachmentsApiService);

  /** Adds photos to the job. Fails if they can't be stored or queued. */
  async add(job: ProjectTS, folderId: number | null, images: PhotoWithBase64[]): Promise<void> {
    const copies = images.map(image => this.files.createAttachment(image));
    // The photos are queued first: if the app ended now, photos that are only in the list would never be sent.
    await this.projectAttachmentsApiService.createAttachmentMessages(
      copies.map(({ id, image }) => ProjectAttachment.createAttachment(image, id, job, folderId)),
    );
    await this.files.store(copies, true);
    const added = copies.map(({ id, fileName }) => ({
      id,
      fileName,
      folderId,
      tmpFileName: null,
      fileType: '',
      canModify: true,
    }));
    await this.changeList(job, entries => [...entries, ...added]);
  }

  /** Whether the file is on the server. A photo that was taken here gets its key as soon as it has arrived. */
  async isUploaded(row: AttachmentRow): Promise<boolean> {
    if (!row.tmpFileName && row.id) row.tmpFileName = (await this.files.getById(row.id))?.tmpFileName ?? null;
    return !!row.tmpFileName;
  }

  async rename(job: ProjectTS, row: AttachmentRow, name: string): Promise<void> {
    if (await this.isUploaded(row)) await this.tellServer(job, row, { name, isPatch: true });
    else await this.renameWaiting(row, name);
    if (row.id) await this.files.update({ fileName: name }, row.id);
    await this.changeList(job, entries =>
      entries.map(entry => (isSame(entry, row) ? { ...entry, fileName: name } : entry)),
    );
  }

  async delete(job: ProjectTS, row: AttachmentRow): Promise<void> {
    if (await this.isUploaded(row)) await this.tellServer(job, row, { isDelete: true });
    else {
      await this.apiMessageService.deleteMessagesByEntityId(row.id!);
      await this.apiMessageDataService.deleteById(row.id!);
    }
    if (row.id) await this.files.deleteById(row.id);
    await this.changeList(job, entries => entries.filter(entry => !isSame(entry, row)));
  }

  /** Downloads the file, which then opens without a signal. */
  async download(job: ProjectTS, row: AttachmentRow, isSite: boolean): Promise<void> {
    const { fileName, tmpFileName, canModify } = row;
    const { image, type } =
      row.fileType === PDF ? await this.getPdf(job, row, isSite) : await this.getData(job, row, isSite);
    const id = crypto.randomUUID();
    // The type in the job's list may be wrong or missing.
    Object.assign(row, { image, id, downloaded: true, fileType: type });
    await this.files.store({ id, fileName: image.imageName || fileName, tmpFileName, type, image, canModify }, true);
    await this.changeList(
      job,
      entries => entries.map(entry => (isSame(entry, row) ? { ...entry, id } : entry)),
      isSite,
    );
  }

  /** Downloads a PDF as a file. `base64` holds its address on the device, from which the viewer opens it. */
  private async getPdf(job: ProjectTS, { fileName, tmpFileName }: AttachmentRow, isSite: boolean) {
    const [type, id] = ownerOf(job, isSite);
    const base64 = await this.attachmentsAPIService.downloadFile(id, type, tmpFileName!, fileName, job.companyId ?? 0);
    return { type: PDF, image: { imageName: fileName, displayImagePrefix: '', base64 } };
  }

  private async getData(job: ProjectTS, { tmpFileName }: AttachmentRow, isSite: boolean) {
    const [type, id] = ownerOf(job, isSite);
    const query = `tmpName=${encodeURIComponent(tmpFileName!)}&type=${type}&id=${id}&module=SE`;
    const answer = await this.api.get<ServerRecord[] | null>(`companies/${job.companyId}/projectAttachments/?${query}`);
    if (!answer?.length) throw new Error(`The server has no file ${tmpFileName}.`);
    const { FileType, Filename: imageName, Base64Data: base64 } = answer[0];
    const displayImagePrefix = FileType ? `data:${FileType};base64,` : '';
    return { type: FileType as string, image: { imageName, displayImagePrefix, base64 } };
  }

  private tellServer(job: ProjectTS, row: AttachmentRow, change: Partial<ProjectAttachment>): Promise<void> {
    const { tarVEXId: projectId, companyId } = job;
    const attachment = { projectId, companyId, isQuote: false, tmpName: row.tmpFileName!, ...change };
    return this.projectAttachmentsApiService.createAttachmentPatchDeleteMessage(
      Object.assign(new ProjectAttachment(), row.id && { id: row.id }, attachment),
    );
  }

  private async renameWaiting({ id }: AttachmentRow, FileName: string): Promise<void> {
    const message = id && (await this.apiMessageService.getMessageByEntityId(id));
    if (!message) return;
    message.body = { ...(message.body as object), FileName };
    await this.apiMessageDbService.updateRecordByUUID(message);
  }

  private async changeList(
    job: ProjectTS,
    change: (entries: ListedAttachment[]) => ListedAttachment[],
    isSite = false,
  ): Promise<void> {
    const changeIn = (project: ProjectTS) =>
      project.setJobAttachments(change(isSite ? project.siteAttachments : project.jobAttachments), isSite);
    changeIn(job);
    await this.jobsService.changeStored({ filters: { tarVEXId: job.tarVEXId } }, changeIn);
  }
}

const ownerOf = ({ tarVEXId, siteId }: ProjectTS, isSite: boolean): [string, number] =>
  isSite ? ['sites', Number(siteId)] : ['jobs', tarVEXId!];
