import { flag, local, model, number, text, uuid, value } from '../../base/store/model';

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
  /** Of the record that it hangs on: the server's, or the local id while there is none. */
  id: value<number | string | null>('ID', null).as('ID'),
  name: text('Name'),
  fileType: text('FileType'),
  folderID: number('FolderID', null),
  type: text('Type'),
  /** The server's key of the file, which may hang on several records. */
  tempName: text('TempName'),
  /** Its own key on this device. */
  uuID: uuid(),
  uploading: number('Uploading'),
  isEditable: flag('IsEditable'),
  /** Of the local file. */
  url: local<string>().as('URL'),
  /** Changed here and not handed to the queue yet. */
  draft: local<boolean>(),
  /** Of the record that it hangs on. Known only of what was changed here. */
  companyID: local<number>(),
  /** The module that its messages name. */
  moduleName: local<string>(),
}) {
  getTarVEXId(): number | string | null {
    return this.id;
  }
}
