import { flag, local, model, number, text, uuid, value } from '../../base/store/model';

/**
 * The kinds of records that have attachments. They are the `type` of an attachment, and part of the address of its
 * download.
 */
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

/** The file type that is opened in the PDF viewer, not as an image. */
export const PDF = 'application/pdf';

export class Attachment extends model({
  /** The server's id of the record that the file belongs to, or its local id while there is none. */
  id: value<number | string | null>('ID', null).as('ID'),
  name: text('Name'),
  fileType: text('FileType'),
  folderID: number('FolderID', null),
  type: text('Type'),
  /** The server's key of the file, which may belong to several records. */
  tempName: text('TempName'),
  /** The attachment's own key on this device. */
  uuID: uuid(),
  uploading: number('Uploading'),
  isEditable: flag('IsEditable'),
  /** The address of the file on this device. For a photo from the camera, the photo itself as a data URL. */
  url: local<string>().as('URL'),
  /** Whether the attachment was changed here and isn't queued yet. */
  draft: local<boolean>(),
  /** The company of the record that the file belongs to. Only known for files that were changed here. */
  companyID: local<number>(),
  /** The module that the messages about the attachment name. */
  moduleName: local<string>(),
}) {
  getTarVEXId(): number | string | null {
    return this.id;
  }
}
