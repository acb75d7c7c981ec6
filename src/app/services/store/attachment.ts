import { flag, local, model, number, text } from './model';

/** Whose attachment it is: its `type`, and the word in the path of its download. */
export const ATTACHMENT_OWNERS = [
  'jobs',
  'quotes',
  'sites',
  'assets',
  'assetTypes',
  'assetTestResult',
  'tasks',
] as const;

/** The folder of the downloaded files on the device. */
export const ATTACHMENTS_FOLDER = 'atts';

/** Opened in the PDF viewer, not as an image. */
export const PDF = 'application/pdf';

export class Attachment extends model({
  id: number('ID', null).as('ID'),
  name: text('Name'),
  fileType: text('FileType'),
  folderID: number('FolderID', null),
  type: text('Type'),
  tempName: text('TempName'),
  uuID: text('TempName'),
  uploading: number('Uploading'),
  isEditable: flag('IsEditable'),
  /** Of the local file. */
  url: local<string>().as('URL'),
  draft: local<boolean>(),
}) {
  getTarVEXId(): number | null {
    return this.id;
  }
}
